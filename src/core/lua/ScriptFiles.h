#pragma once

#include <optional>
#include <string>

namespace Quillory {

/// Returns the text of the script asset "TLua/" + `name`, or nullopt if it doesn't exist. If the base script's asset
/// doesn't exist, returns a built-in version.
std::optional<std::string> ReadScript(const std::string& name);

/// Name of the base script, which runs before all others. Game content can replace it.
inline constexpr char kBaseScript[] = "Script/Base";

}  // namespace Quillory
