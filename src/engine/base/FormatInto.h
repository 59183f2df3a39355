#pragma once

#include "engine/base/Format.h"

namespace Quillory {

/// Formats a text like `FormatText`, but reuses the memory of an existing string for the result. Neither the text nor
/// the arguments may refer to that string.
void FormatInto(std::string& out, std::string_view text, std::span<const FormatArgument> arguments);

}  // namespace Quillory
