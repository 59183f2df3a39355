#pragma once

#include <array>
#include <span>

#include "ecs/world/GameEntity.h"
#include "engine/base/Runtime.h"
#include "engine/physics/Physics.h"

namespace Quillory {

/// Results of the last physics query. Copy what you need before you call anything else: many functions make a query,
/// which overwrites these results.
struct QueryBuffers {
    std::array<RaycastHit, 10> raycastHits;
    int32_t raycastHitCount = 0;
    /// Returns the hits of the last ray or sphere cast, sorted by distance.
    std::span<const RaycastHit> Hits() const { return std::span(raycastHits).first(raycastHitCount); }

    std::array<Ref<Collider>, 256> colliders;
    int32_t colliderCount = 0;
    std::array<EntityRef, 256> targets;

    /// Targets that the player has locked on to. Kept until the next lock-on search.
    std::array<EntityRef, 256> screenTargets;
    int32_t screenTargetCnt = 0;
};

inline QueryBuffers& LastQuery() {
    return Runtime::State<QueryBuffers>();
}

/// Returns the entity that the collider belongs to. Null for scenery or a destroyed entity.
GameEntity* EntityOf(const Ref<Collider>& collider);

}  // namespace Quillory
