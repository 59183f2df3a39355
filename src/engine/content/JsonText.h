#pragma once

#include "engine/content/Json.h"

namespace Quillory {

/// Returns the value on one line, without spaces.
std::string PrintCompact(const Json& json);
/// Returns the value with each member and item on its own line.
std::string PrintIndented(const Json& json, unsigned indent);
/// Returns a string, number or boolean member as text. Returns nothing if the member is missing or has another type.
std::optional<std::string> MemberText(const Json& json, std::string_view name);

}  // namespace Quillory
