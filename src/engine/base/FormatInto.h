#pragma once

#include "engine/base/Format.h"

namespace Quillory {

/// Does the same as `FormatText`, but writes the result to `out`, and reuses its memory. Neither `text` nor the
/// arguments may refer to `out`.
void FormatInto(std::string& out, std::string_view text, std::span<const FormatArgument> arguments);

}  // namespace Quillory
