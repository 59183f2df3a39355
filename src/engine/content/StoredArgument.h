#pragma once

#include "engine/scene/Methods.h"

namespace Quillory {

struct Json;

/// What a stored call hands over: its member "with", a number or a text. Throws `Error` for another kind.
MethodArgument StoredArgument(const Json& with);

}  // namespace Quillory
