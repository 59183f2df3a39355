#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/math/Vector.h"

/// Splits, mends and prints texts for scripts.
namespace Quillory::Util {

/// The pieces between the separators, without empty ones; none without a text.
std::optional<std::vector<std::string>> GetSplit(std::string_view desc, std::string_view splitchar);
/// What follows the last "_" of an id.
std::string Uid(const std::string& uid);
/// The text with line feeds for the two characters "\n", and for "/n".
std::string ReplaceStr(const std::string& str);

/// The vector as "(1,2.5,3)", each number with seven digits at most.
std::string Vector3ToString(const Vector3& vec);
std::string Vector2ToString(Vector2 vec);

/// The text of a key in the language of the game; the key itself when the table lacks it.
std::string GetText(const std::string& str);
std::string GetText(const std::string& str, const std::string& xmlName);
/// The text of an error's number: always empty, errors have no texts of their own.
inline std::string GetErrorText(int32_t) {
    return {};
}

}  // namespace Quillory::Util
