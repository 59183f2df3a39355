#pragma once

#include <cstdint>

#include "engine/math/Vector.h"

namespace Quillory {

enum class PVESkillCheckType {
    /// Monsters of the crowd who touch the owner hurt him.
    MonsterCollisionCheck,
    /// An aura around the owner.
    PlayerAOEDamageCheck,
    /// The skill's flying bullets end on the enemies that they touch.
    BulletCollisionCheck,
    /// The skill's bullets hurt.
    BulletDamageCheck,
    /// These two give the skill's bullets their next leg.
    BulletReboundCheck,
    BulletBounceCheck,
    /// One explosion at a point hurts.
    BulletAOEDamageCheck,
};

/// A hit test that runs for an actor in every pass.
struct TargetFilter {
    PVESkillCheckType eCheckType = PVESkillCheckType::MonsterCollisionCheck;
    /// How many metres beyond a target's own radius the filter reaches.
    float damageCheckRadius = 0;
    /// For an aura: the fixed-step time of its last hit, 0 for never, and the seconds between two.
    float lastDamageTime = 0, damageInterval = 0;
    int32_t skillId = 0;
    /// The row of the bullet; 0 for none.
    int32_t bulletId = 0;
    /// The action and the effect that an aura plays on those that it hits; 0 for none.
    int32_t hitEffectActionId = 0, hitEffectPathIdx = 0;
    /// The place of an explosion.
    Vector3 filterPos;
    /// The number of the filter, from 0 on within its component.
    int32_t key = 0;
};

}  // namespace Quillory
