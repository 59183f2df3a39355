#pragma once

#include "engine/physics/Gap.h"
#include "engine/physics/Probe.h"

namespace Quillory {

/// The first contact of a ray with a box, sphere or upright capsule about the origin, or with a mesh. None from inside,
/// and none for a ray that starts on a surface and leads away.
std::optional<Probe::Contact> RayCast(const Precise& from, const Precise& direction, float reach,
                                      const btCollisionShape& shape);

}  // namespace Quillory
