#pragma once

#include "engine/scene/Methods.h"

namespace Quillory {

struct Json;

/// Reads the argument of a method call that is stored in a file, such as `3` in `{"call": "OnFoot", "with": 3}`. Throws
/// `Error` unless the argument is a number, a string or null.
MethodArgument ReadMethodArgument(const Json& with);

}  // namespace Quillory
