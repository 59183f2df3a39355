#pragma once

#include "engine/content/Json.h"

namespace Quillory {

/// On one line, without blanks.
std::string PrintCompact(const Json& json);
/// With each member and item on a line of its own.
std::string PrintIndented(const Json& json, unsigned indent);
/// A member that is a text, a number or a boolean, as text; none for every other and for a missing one.
std::optional<std::string> MemberText(const Json& json, std::string_view name);

}  // namespace Quillory
