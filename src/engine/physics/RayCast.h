#pragma once

#include "engine/physics/Probe.h"
#include "engine/physics/SegmentDistance.h"

namespace Quillory {

/// Returns the first contact of a ray with a mesh, or with a box, sphere or upright capsule centred at the origin. Null
/// if nothing is hit, if the ray starts inside the shape, or if it starts on the surface and points away.
std::optional<Probe::Contact> RayCast(const Vector3d& from, const Vector3d& direction, float reach,
                                      const btCollisionShape& shape);

}  // namespace Quillory
