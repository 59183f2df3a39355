#pragma once

#include "engine/content/Json.h"

namespace Quillory {

class Borrower;

/// Finds all objects in a template or scene that have a "model", and adds the components and children of that model to
/// them. Returns whether the file was changed. Throws `Error` if a model is missing or invalid.
bool NestModels(Json& file, Borrower& content);

}  // namespace Quillory
