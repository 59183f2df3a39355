#pragma once

#include <map>
#include <string>
#include <vector>

#include "battle/pve/skills/PVE2BulletContainer.h"
#include "battle/pve/skills/TargetFilter.h"
#include "ecs/framework/IComponent.h"

namespace Quillory {

/// Client-side simulation of an actor's skills: their bullets and their hit tests, which are called filters.
class ActorLocalSkillEffectComponent final : public IComponent {
public:
    // The next four functions scale the bullet by `launch.scale.x` and the actor's range upgrade. They ignore y and z.
    void CreateBullet(int32_t skillId, const BulletLaunch& launch, const BulletCourse& course);
    void CreateBounceBullet(int32_t skillId, const BulletLaunch& launch, const BounceThrow& params);
    void CreateSpiltBullet(int32_t skillId, const BulletLaunch& launch, const BulletSplit& split);
    void CreateChargeMissibleBullet(int32_t skillId, const BulletLaunch& launch, const MissileCharge& params);
    uint32_t CreateParticleBullet(int32_t skillId, const Vector3& targetPos, const PbProtocol::BulletInfosData& row);

    /// Returns the skill's bullets. Null if the skill hasn't fired yet.
    PVE2BulletContainer* Bullets(int32_t skillId);
    void ClearBulletList(int32_t skillId);
    // The next two functions affect the bullets of all skills.
    void UpdateBulletPos(const Vector3& centerPos);
    void CleanUpBulletListAll();

    // The next functions add a filter and return its key.
    int32_t AddMonsterHitDamgeFilter();
    int32_t AddPlayerAOEFilter(float radius, float damageInterval, int32_t skillId, int32_t actionId,
                               const std::string& gfxPath);
    int32_t AddBulletFilter(int32_t skillId);
    int32_t AddBulletExplodedAOEFilter(int32_t skillId, int32_t bulletId);
    int32_t AddSkillExplodedAOEFilter(int32_t skillId, int32_t bulletId, const Vector3& bulletPos);
    int32_t AddBulletReboundFilter(int32_t skillId, int32_t bulletId);
    int32_t AddBulletBounceFilter(int32_t skillId, int32_t bulletId);

    /// Changes the hit test of an aura, even if `UpdatePendingFilters` hasn't activated it yet. `key`: the result of
    /// `AddPlayerAOEFilter`. `damgeTime`: time of the last hit, or 0 if the aura should hit again immediately. Logs an
    /// error if there is no such test.
    void UpdatePlayerAOEFilter(int32_t key, float radius, float damageIntervel, float damgeTime);
    void RemoveTargetFilterByKey(int32_t key);
    /// Returns the active filters, sorted by key. The next call overwrites the list.
    const std::vector<TargetFilter>& TargetFilters();
    /// Sets whether the jobs for the hit tests are running. Filters that are added in the meantime are ignored until
    /// `UpdatePendingFilters` activates them.
    void UpdateSkillEffectJobState(bool bInFlight) { bInSkillEffectUpdateLoop = bInFlight; }
    void UpdatePendingFilters();

    /// Stores the path of an aura's hit effect. Returns its index, starting at 1, which is valid until the game exits.
    static int32_t AddPlayerAOEEffectGfx(const std::string& gfxPath);
    /// Returns the path for an index from `AddPlayerAOEEffectGfx`. Empty for any other index.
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

/// Fires a fan of the owner's bullets around the forward direction of `from`, which is a bullet or an actor. Does
/// nothing if `split` has no angles.
void CreateSplitBullet(const GameEntity& from, const GameEntity& owner, const Vector3& offset, int32_t bulletCount,
                       const PbProtocol::BulletInfosData& row, int32_t skillId, const BulletSplit& split,
                       const Vector3& scale);

}  // namespace PVE2GamePlayUtils

}  // namespace Quillory
