#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/math/Vector.h"

/// String helpers for scripts.
namespace Quillory::Util {

/// Returns the non-empty parts between the separators; nullopt for a null string.
std::optional<std::vector<std::string>> GetSplit(std::string_view desc, std::string_view splitchar);
/// Returns the part of an ID after its last "_".
std::string Uid(const std::string& uid);
/// Replaces "\n" (a backslash and an n) and "/n" with a line feed.
std::string ReplaceStr(const std::string& str);

/// Formats the vector as "(1,2.5,3)", with up to seven digits per number.
std::string Vector3ToString(const Vector3& vec);
std::string Vector2ToString(Vector2 vec);

/// Returns the localized text for a key, or the key itself if the table doesn't contain it.
std::string GetText(const std::string& str);
std::string GetText(const std::string& str, const std::string& xmlName);
/// Always returns an empty string: there are no texts for error codes.
inline std::string GetErrorText(int32_t) {
    return {};
}

}  // namespace Quillory::Util
