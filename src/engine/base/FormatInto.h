#pragma once

#include "engine/base/Format.h"

namespace Quillory {

/// Like `FormatText`, but writes to an existing string, whose memory is reused. Neither the text nor the arguments may
/// refer to that string.
void FormatInto(std::string& out, std::string_view text, std::span<const FormatArgument> arguments);

}  // namespace Quillory
