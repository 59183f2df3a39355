#pragma once

#include <optional>

#include "engine/physics/Physics.h"

namespace Quillory {

/// The place where something that stops moving bodies reaches deepest into a sphere, of those at most `band` metres
/// above or below its centre. The distance is that from the sphere, below 0. None without such a place.
std::optional<RaycastHit> DeepestContact(const Vector3& centre, float radius, float band, const QueryFilter& filter);

}  // namespace Quillory
