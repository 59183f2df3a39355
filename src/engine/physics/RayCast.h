#pragma once

#include "engine/physics/Probe.h"

namespace Quillory {

/// The first contact of a ray with a box, sphere or upright capsule about the origin, or with a mesh. None from inside.
std::optional<Probe::Contact> RayCast(const btVector3& from, const btVector3& direction, float reach,
                                      const btCollisionShape& shape, bool backFaces);

/// The part of a way that can lie in the mesh: the library takes no endless ways, and none without a length.
float WayThrough(const btBvhTriangleMeshShape& mesh, const btVector3& from, float reach);

}  // namespace Quillory
