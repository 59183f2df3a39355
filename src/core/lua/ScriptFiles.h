#pragma once

#include <optional>
#include <string>

namespace Quillory {

/// The text of a script: the asset "TLua/" + name, or the binding's own base script; none when there is neither.
std::optional<std::string> ReadScript(const std::string& name);

/// The base script runs ahead of all others. Content may bring its own.
inline constexpr char kBaseScript[] = "Script/Base";

}  // namespace Quillory
