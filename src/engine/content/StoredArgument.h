#pragma once

#include "engine/scene/Methods.h"

namespace Quillory {

struct Json;

/// Reads the argument of a stored call from its member "with": a number, a string or null. Throws `Error` for any other
/// type.
MethodArgument StoredArgument(const Json& with);

}  // namespace Quillory
