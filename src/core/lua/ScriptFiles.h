#pragma once

#include <optional>
#include <string>

namespace Quillory {

/// Returns the text of a script, which is the asset "TLua/" + name; nullopt if there is no such asset. The base script
/// has a built-in version for this case.
std::optional<std::string> ReadScript(const std::string& name);

/// The base script runs before all others. Content can replace it with its own.
inline constexpr char kBaseScript[] = "Script/Base";

}  // namespace Quillory
