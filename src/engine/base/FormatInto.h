#pragma once

#include "engine/base/Format.h"

namespace Quillory {

/// `FormatText` into a string whose room is used again. Neither the text nor an argument may lie in that string.
void FormatInto(std::string& out, std::string_view text, std::span<const FormatArgument> arguments);

}  // namespace Quillory
