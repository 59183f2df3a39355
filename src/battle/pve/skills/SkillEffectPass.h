#pragma once

#include <vector>

#include "battle/combat/damage/DamageInfoComponent.h"
#include "battle/pve/skills/HitJobs.h"
#include "ecs/world/GameEntity.h"

namespace Quillory {

class ActorLocalSkillEffectComponent;
class Matcher;

/// One pass over the filters of one actor: `Begin` starts the hit jobs, `Finish` deals the damage and cleans up.
class SkillEffectPass {
public:
    SkillEffectPass() = default;
    ~SkillEffectPass() { Release(); }

    void Begin(GameEntity& owner);
    /// Ends the pass. The owner and any enemy may have gone since its start.
    void Finish();
    /// Waits for the jobs and lets the owner go, without a result.
    void Release();

private:
    void TakeEnemies();
    void AddEnemies(const Matcher& matcher);
    void TakeFilter(const TargetFilter& filter);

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
    /// The enemies, in the order of the jobs' targets.
    std::vector<EntityRef> mEnemies;
    HitJobs mJobs;
    /// The hits that this client works out, until all are found.
    std::vector<DamageHit> _LocalDamageDatas;
};

}  // namespace Quillory
