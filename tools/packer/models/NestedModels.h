#pragma once

#include "engine/content/Json.h"

namespace Quillory {

class Borrower;

/// Puts the components and children of a model into each object of a template or scene that names one as its "model".
/// False when none does. Throws `Error` for a model that is missing or broken.
bool NestModels(Json& file, Borrower& content);

}  // namespace Quillory
