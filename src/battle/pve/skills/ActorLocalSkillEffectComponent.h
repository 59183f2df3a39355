#pragma once

#include <map>
#include <string>
#include <vector>

#include "battle/pve/skills/PVE2BulletContainer.h"
#include "battle/pve/skills/TargetFilter.h"
#include "ecs/framework/IComponent.h"

namespace Quillory {

/// What this client works out of an actor's skills: their bullets, and the filters that say which hits are looked for.
class ActorLocalSkillEffectComponent final : public IComponent {
public:
    // Of a scale only x counts, times the actor's upgrade of ranges.
    void CreateBullet(int32_t skillId, const BulletLaunch& launch, const BulletCourse& course);
    void CreateBounceBullet(int32_t skillId, const BulletLaunch& launch, const BounceThrow& how);
    void CreateSpiltBullet(int32_t skillId, const BulletLaunch& launch, const BulletSplit& split);
    void CreateChargeMissibleBullet(int32_t skillId, const BulletLaunch& launch, const MissileCharge& how);
    uint32_t CreateParticleBullet(int32_t skillId, const Vector3& targetPos, const PbProtocol::BulletInfosData& row);

    /// The skill's bullets; none for a skill that has not fired yet.
    PVE2BulletContainer* Bullets(int32_t skillId);
    void ClearBulletList(int32_t skillId);
    // Of all skills.
    void UpdateBulletPos(const Vector3& centerPos);
    void CleanUpBulletListAll();

    // Each gives the key of its filter.
    int32_t AddMonsterHitDamgeFilter();
    int32_t AddPlayerAOEFilter(float radius, float damageInterval, int32_t skillId, int32_t actionId,
                               const std::string& gfxPath);
    int32_t AddBulletFilter(int32_t skillId);
    int32_t AddBulletExplodedAOEFilter(int32_t skillId, int32_t bulletId);
    int32_t AddSkillExplodedAOEFilter(int32_t skillId, int32_t bulletId, const Vector3& bulletPos);
    int32_t AddBulletReboundFilter(int32_t skillId, int32_t bulletId);
    int32_t AddBulletBounceFilter(int32_t skillId, int32_t bulletId);

    /// These two also reach a filter that is pending.
    void UpdatePlayerAOEFilter(int32_t key, float radius, float damageIntervel, float damgeTime);
    void RemoveTargetFilterByKey(int32_t key);
    /// The filters in force, by their keys: one list, which every call fills anew.
    const std::vector<TargetFilter>& TargetFilters();
    /// Tells whether a pass is in flight. Meanwhile new filters are pending: until `UpdatePendingFilters`.
    void UpdateSkillEffectJobState(bool bInFlight) { bInSkillEffectUpdateLoop = bInFlight; }
    void UpdatePendingFilters();

    /// Numbers the hit effects of auras, from 1 on and for the whole run. The path of any other number is empty.
    static int32_t AddPlayerAOEEffectGfx(const std::string& gfxPath);
    static const std::string& GetPlayerAOEEffectGfxPath(int32_t idx);

    void InternalDestroy() override;

private:
    PVE2BulletContainer& ContainerOf(int32_t skillId);
    BulletLaunch Upgraded(BulletLaunch launch) const;
    int32_t _addFilter(TargetFilter filter);

    std::map<int32_t, PVE2BulletContainer> bulletContainer;
    int32_t currentFilterKey = 0;
    std::vector<TargetFilter> activeTargetFilters, pendingTargetFilters, activeFilterListCache;
    bool bInSkillEffectUpdateLoop = false;
};

namespace PVE2GamePlayUtils {

/// Fires a fan of the owner's bullets of that generation, from a bullet or an actor around its forward. None without an
/// angle.
void CreateSplitBullet(const GameEntity& from, const GameEntity& owner, const Vector3& offset, int32_t bulletCount,
                       const PbProtocol::BulletInfosData& row, int32_t skillId, const BulletSplit& split,
                       const Vector3& scale);

}  // namespace PVE2GamePlayUtils

}  // namespace Quillory
