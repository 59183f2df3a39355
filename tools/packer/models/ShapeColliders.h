#pragma once

#include "ModelShape.h"
#include "engine/content/Json.h"

namespace Quillory {

/// Adds template objects with colliders that match the shape. `origin` is the position of their parent in the model.
void AppendColliders(const ModelShape& shape, const Vector3& origin, Json::List& objects);

}  // namespace Quillory
