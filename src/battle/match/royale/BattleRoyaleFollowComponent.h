#pragma once

#include "ecs/world/GameEntity.h"
#include "engine/math/Vector.h"

namespace Quillory {

/// Whom a player follows down to the map of a battle royale.
class BattleRoyaleFollowComponent final : public IComponent {
public:
    /// The index of the team mate's actor; 0 for none.
    int32_t followIndex = 0;
    /// Whether `followIndex` has changed and is not applied yet.
    bool isDirty = false;
    EntityRef followEntity;
    /// Whether the action of landing is still to be started.
    bool isInit = true;
    bool isFollowerMoving = false;
    /// The height of the ground below the player.
    float groundY = 0;
    /// The level velocity of the team mate whom the player follows.
    Vector3 dir;

    void SetFollowIndex(int32_t index) {
        followIndex = index;
        isDirty = true;
    }
    void SetFollowerMoving(bool value, const Vector3& kVel) {
        dir = {kVel.x, 0, kVel.z};
        isFollowerMoving = value;
    }
    void SetNewGroundY(float value) { groundY = value; }
};

}  // namespace Quillory
