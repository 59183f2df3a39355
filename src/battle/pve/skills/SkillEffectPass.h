#pragma once

#include <vector>

#include "battle/combat/damage/DamageInfoComponent.h"
#include "battle/pve/skills/HitJobs.h"
#include "ecs/world/GameEntity.h"

namespace Quillory {

class ActorLocalSkillEffectComponent;
class Matcher;

/// Runs all hit tests of one actor's skills once. `Begin` starts the jobs, `Finish` applies the damage and cleans up.
class SkillEffectPass {
public:
    SkillEffectPass() = default;
    ~SkillEffectPass() { Release(); }

    /// Copies the data of the owner's skills and enemies, and starts the hit tests.
    void Begin(GameEntity& owner);
    /// Applies the results of the jobs. The owner or enemies may have been destroyed since `Begin`.
    void Finish();
    /// If `Finish` wasn't called, waits for the jobs and discards their results. Afterwards, `Begin` can be called
    /// again.
    void Release();

private:
    void CollectEnemies();
    void AddEnemies(const Matcher& matcher);
    void AddFilter(const TargetFilter& filter);

    void Apply(const TargetFilter& filter, const SkillHit& hit);
    void HitByTouch(const TargetFilter& filter, GameEntity& monster, const Vector3& position);
    void HitByAura(const TargetFilter& filter, GameEntity& enemy);
    void HitByBullet(const TargetFilter& filter, GameEntity& enemy, uint32_t key);
    void _addHitDamage(GameEntity& attacker, GameEntity& beHurt, const Vector3& Pos, int32_t skillId, int32_t bulletId);
    void SendDamageRequest();
    void CleanUp();

    EntityRef mOwner;
    uint64_t mOwnerIndex = 0;
    Ref<ActorLocalSkillEffectComponent> mEffects;
    /// The enemies, in the same order as the targets in `mJobs`.
    std::vector<EntityRef> mEnemies;
    HitJobs mJobs;
    /// Hits whose damage this client calculates. They are collected, and reported when `Finish` has gone through all
    /// hit tests.
    std::vector<DamageHit> _LocalDamageDatas;
};

}  // namespace Quillory
