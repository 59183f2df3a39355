#pragma once

#include <array>

#include "ecs/world/GameEntity.h"
#include "engine/base/Runtime.h"
#include "engine/physics/Physics.h"

namespace Quillory {

/// What the last question to the physics scene found. Every question overwrites it: read what you need before the next
/// one, also one that a call asks inside.
struct QueryBuffers {
    /// The hits of the last ray. A hit index points in here.
    std::array<RaycastHit, 10> raycastHits;
    int32_t raycastHitCount = 0;

    std::array<Ref<Collider>, 256> colliders;
    int32_t colliderCount = 0;
    std::array<EntityRef, 256> targets;

    /// Lock-on targets; they stay until the next search for them.
    std::array<EntityRef, 256> screenTargets;
    int32_t screenTargetCnt = 0;
};

inline QueryBuffers& Found() {
    return Runtime::State<QueryBuffers>();
}

/// The living entity that carries the collider; none for scenery.
GameEntity* EntityOf(const Ref<Collider>& collider);

}  // namespace Quillory
