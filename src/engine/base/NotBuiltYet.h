#pragma once

#include <string_view>

namespace Quillory {

/// The body of an operation that is declared for its callers and not written yet. Logs once for each operation.
void NotBuiltYet(std::string_view operation);

}  // namespace Quillory
