#pragma once

#include "engine/content/Json.h"

namespace Quillory {

class ContentLoader;

/// Finds all objects with a "model" in a template or scene, and adds that model's components and children to them.
/// Returns whether anything was changed. Throws `Error` if a model is missing or invalid.
bool NestModels(Json& file, ContentLoader& content);

}  // namespace Quillory
