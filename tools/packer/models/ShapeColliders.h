#pragma once

#include "ModelShape.h"
#include "engine/content/Json.h"

namespace Quillory {

/// Appends the objects of a template whose colliders fill the shape. `origin` is where their parent stands.
void AppendColliders(const ModelShape& shape, const Vector3& origin, Json::List& objects);

}  // namespace Quillory
