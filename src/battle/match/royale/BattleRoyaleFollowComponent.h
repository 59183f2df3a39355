#pragma once

#include "ecs/world/GameEntity.h"
#include "engine/math/Vector.h"

namespace Quillory {

/// The teammate that a player follows while landing in a battle royale.
class BattleRoyaleFollowComponent final : public IComponent {
public:
    /// Index of the teammate's actor, or 0.
    int32_t followIndex = 0;
    /// Whether `followIndex` has changed and the change still has to be applied.
    bool isDirty = false;
    EntityRef followEntity;
    /// Whether the landing action still has to be started.
    bool isInit = true;
    bool isFollowerMoving = false;
    /// Height of the ground below the player.
    float groundY = 0;
    /// Horizontal velocity of the followed teammate.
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
