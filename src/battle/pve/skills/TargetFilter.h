#pragma once

#include <cstdint>

#include "engine/math/Vector.h"

namespace Quillory {

enum class PVESkillCheckType {
    /// Normal monsters hurt the owner when they touch it.
    MonsterCollisionCheck,
    /// An aura hurts enemies around the owner.
    PlayerAOEDamageCheck,
    /// The skill's bullets end when they touch an enemy.
    BulletCollisionCheck,
    /// The skill's bullets hurt enemies.
    BulletDamageCheck,
    /// Calculates where the skill's rebounding bullets fly next.
    BulletReboundCheck,
    /// Calculates where the skill's bouncing bullets fly next.
    BulletBounceCheck,
    /// One explosion hurts enemies around `filterPos`.
    BulletAOEDamageCheck,
};

/// A hit test for an actor's skill, repeated in each fixed step until the filter is removed.
struct TargetFilter {
    PVESkillCheckType eCheckType = PVESkillCheckType::MonsterCollisionCheck;
    /// Distance in metres within which targets are hit. The target's own radius is added.
    float damageCheckRadius = 0;
    /// For auras. `lastDamageTime`: time of the last hit, or 0. `damageInterval`: seconds between hits.
    float lastDamageTime = 0, damageInterval = 0;
    int32_t skillId = 0;
    /// ID of the bullet in the table BulletInfos; 0 if there is none.
    int32_t bulletId = 0;
    /// Action and effect that an aura starts on the actors it hits; 0 if there is none.
    int32_t hitEffectActionId = 0, hitEffectPathIdx = 0;
    /// For `BulletAOEDamageCheck`: position of the explosion.
    Vector3 filterPos;
    /// Identifies this hit test within the actor's `ActorLocalSkillEffectComponent`.
    int32_t key = 0;
};

}  // namespace Quillory
