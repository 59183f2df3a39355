/*
 * Runs an actor's skills on the client by keeping one bullet container per skill ID and a list of
 * hit tests. Bullet calls go to the skill's container, those with a `BulletLaunch` after the range
 * upgrade. Hit tests get ascending keys and go straight into the active list, or into a pending
 * one while the jobs are marked as running. The expected order is therefore to set that mark, run
 * the jobs, clear it and then call `UpdatePendingFilters`. Paths of hit effects live in shared
 * state outside the component, and filters refer to them by index.
 */
#include "battle/pve/skills/ActorLocalSkillEffectComponent.h"

#include <deque>

#include "actions/config/EntryForLevel.h"
#include "battle/movement/TransformComponent.h"
#include "battle/pve/skills/BulletKindComponents.h"
#include "battle/pve/skills/SkillGeometry.h"
#include "battle/pve/skills/Upgrades.h"
#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"
#include "protocol/messages/TablesAToF.h"

namespace Quillory {

namespace {

// A deque keeps references to its elements valid when one is added at the end, so a path returned
// by `GetPlayerAOEEffectGfxPath` survives later additions.
struct AuraHitEffects {
    /// Element 0 is empty and stands for no effect.
    std::deque<std::string> paths{""};
};

}  // namespace

// The skill ID is passed twice: as the key and as the constructor argument of a new container. An
// existing container is returned unchanged. Map entries don't move, so the reference outlasts
// later insertions.
PVE2BulletContainer& ActorLocalSkillEffectComponent::ContainerOf(int32_t skillId) {
    return bulletContainer.try_emplace(skillId, skillId).first->second;
}

// Works on a copy, so the caller's `launch` keeps its scale. If x is 2 and the buff makes it 3,
// the result is (3, 3, 3), whatever y and z were.
BulletLaunch ActorLocalSkillEffectComponent::Upgraded(BulletLaunch launch) const {
    launch.scale = Vector3::One() * PVE2GamePlayUtils::GetPlayerBuffRange(GetEntity(), launch.scale.x);
    return launch;
}

void ActorLocalSkillEffectComponent::CreateBullet(int32_t skillId, const BulletLaunch& launch,
                                                  const BulletCourse& course) {
    ContainerOf(skillId).CreateBullet(Upgraded(launch), course);
}

void ActorLocalSkillEffectComponent::CreateBounceBullet(int32_t skillId, const BulletLaunch& launch,
                                                        const BounceThrow& params) {
    ContainerOf(skillId).CreateBounceBullet(Upgraded(launch), params);
}

void ActorLocalSkillEffectComponent::CreateSpiltBullet(int32_t skillId, const BulletLaunch& launch,
                                                       const BulletSplit& split) {
    ContainerOf(skillId).CreateSpiltBullet(Upgraded(launch), split);
}

void ActorLocalSkillEffectComponent::CreateChargeMissibleBullet(int32_t skillId, const BulletLaunch& launch,
                                                                const MissileCharge& params) {
    ContainerOf(skillId).CreateChargeMissibleBullet(Upgraded(launch), params);
}

uint32_t ActorLocalSkillEffectComponent::CreateParticleBullet(int32_t skillId, const Vector3& targetPos,
                                                              const PbProtocol::BulletInfosData& row) {
    return ContainerOf(skillId).CreateParticleBullet(targetPos, row);
}

// Searches instead of using `ContainerOf`, which would create an empty container for a skill that
// hasn't fired.
PVE2BulletContainer* ActorLocalSkillEffectComponent::Bullets(int32_t skillId) {
    const auto found = bulletContainer.find(skillId);
    return found == bulletContainer.end() ? nullptr : &found->second;
}

void ActorLocalSkillEffectComponent::ClearBulletList(int32_t skillId) {
    if (PVE2BulletContainer* bullets = Bullets(skillId)) bullets->ClearBulletList();
}

void ActorLocalSkillEffectComponent::UpdateBulletPos(const Vector3& centerPos) {
    for (auto& [skillId, bullets] : bulletContainer) bullets.UpdateBulletPos(centerPos);
}

void ActorLocalSkillEffectComponent::CleanUpBulletListAll() {
    for (auto& [skillId, bullets] : bulletContainer) bullets.CleanUpBulletList();
}

// Replaces any key in `filter` with the next number, so a key is unique across both lists and
// isn't reused after a removal.
int32_t ActorLocalSkillEffectComponent::_addFilter(TargetFilter filter) {
    filter.key = currentFilterKey++;
    (bInSkillEffectUpdateLoop ? pendingTargetFilters : activeTargetFilters).push_back(filter);
    return filter.key;
}

int32_t ActorLocalSkillEffectComponent::AddMonsterHitDamgeFilter() {
    constexpr int32_t kTouchSkill = 551011;
    return _addFilter(
        {.eCheckType = PVESkillCheckType::MonsterCollisionCheck, .damageCheckRadius = 0.2f, .skillId = kTouchSkill});
}

int32_t ActorLocalSkillEffectComponent::AddPlayerAOEFilter(float radius, float damageInterval, int32_t skillId,
                                                           int32_t actionId, const std::string& gfxPath) {
    // The filter stores the path as an index; auras with the same path share one.
    return _addFilter({.eCheckType = PVESkillCheckType::PlayerAOEDamageCheck,
                       .damageCheckRadius = radius,
                       .damageInterval = damageInterval,
                       .skillId = skillId,
                       .hitEffectActionId = actionId,
                       .hitEffectPathIdx = AddPlayerAOEEffectGfx(gfxPath)});
}

int32_t ActorLocalSkillEffectComponent::AddBulletFilter(int32_t skillId) {
    return _addFilter({.eCheckType = PVESkillCheckType::BulletCollisionCheck, .skillId = skillId});
}

int32_t ActorLocalSkillEffectComponent::AddBulletExplodedAOEFilter(int32_t skillId, int32_t bulletId) {
    return _addFilter({.eCheckType = PVESkillCheckType::BulletDamageCheck, .skillId = skillId, .bulletId = bulletId});
}

int32_t ActorLocalSkillEffectComponent::AddSkillExplodedAOEFilter(int32_t skillId, int32_t bulletId,
                                                                  const Vector3& bulletPos) {
    return _addFilter({.eCheckType = PVESkillCheckType::BulletAOEDamageCheck,
                       .skillId = skillId,
                       .bulletId = bulletId,
                       .filterPos = bulletPos});
}

int32_t ActorLocalSkillEffectComponent::AddBulletReboundFilter(int32_t skillId, int32_t bulletId) {
    return _addFilter({.eCheckType = PVESkillCheckType::BulletReboundCheck, .skillId = skillId, .bulletId = bulletId});
}

int32_t ActorLocalSkillEffectComponent::AddBulletBounceFilter(int32_t skillId, int32_t bulletId) {
    return _addFilter({.eCheckType = PVESkillCheckType::BulletBounceCheck, .skillId = skillId, .bulletId = bulletId});
}

void ActorLocalSkillEffectComponent::UpdatePlayerAOEFilter(int32_t key, float radius, float damageIntervel,
                                                           float damgeTime) {
    // A filter added while the jobs run is still in the pending list, so both are searched. A key
    // occurs in at most one of them.
    for (auto* filters : {&activeTargetFilters, &pendingTargetFilters}) {
        const auto filter = std::ranges::find(*filters, key, &TargetFilter::key);
        if (filter == filters->end()) continue;
        filter->damageCheckRadius = radius;
        filter->damageInterval = damageIntervel;
        filter->lastDamageTime = damgeTime;
        return;
    }
    Debug::LogError("找不到Filter {0}", key);
}

void ActorLocalSkillEffectComponent::RemoveTargetFilterByKey(int32_t key) {
    for (auto* filters : {&activeTargetFilters, &pendingTargetFilters})
        std::erase_if(*filters, [key](const TargetFilter& filter) { return filter.key == key; });
}

// Hands out a copy, so that adding, changing or removing filters doesn't affect a list that is
// being read.
const std::vector<TargetFilter>& ActorLocalSkillEffectComponent::TargetFilters() {
    return activeFilterListCache = activeTargetFilters;
}

void ActorLocalSkillEffectComponent::UpdatePendingFilters() {
    if (bInSkillEffectUpdateLoop) Debug::LogError("Skill Filter State Error");
    // Appending could break the order by key. If filter 5 is pending when the mark is cleared and
    // filter 6 is added before this call, 6 is already active, and 5 must go in front of it.
    for (const TargetFilter& filter : pendingTargetFilters)
        activeTargetFilters.insert(std::ranges::upper_bound(activeTargetFilters, filter.key, {}, &TargetFilter::key),
                                   filter);
    pendingTargetFilters.clear();
}

int32_t ActorLocalSkillEffectComponent::AddPlayerAOEEffectGfx(const std::string& gfxPath) {
    auto& paths = Runtime::State<AuraHitEffects>().paths;
    // The search skips element 0, so the result is at least 1. With one path stored, repeating it
    // gives 1; a new one gives 2, which equals the size and is the position where it is then
    // added.
    const auto idx = std::find(paths.begin() + 1, paths.end(), gfxPath) - paths.begin();
    if (idx == std::ssize(paths)) paths.push_back(gfxPath);
    return static_cast<int32_t>(idx);
}

const std::string& ActorLocalSkillEffectComponent::GetPlayerAOEEffectGfxPath(int32_t idx) {
    const auto& paths = Runtime::State<AuraHitEffects>().paths;
    // With two stored paths, 1 and 2 are valid; 0, 3 and -1 lead to element 0.
    return paths[idx > 0 && idx < std::ssize(paths) ? idx : 0];
}

void ActorLocalSkillEffectComponent::InternalDestroy() {
    for (auto& [skillId, bullets] : bulletContainer) bullets.Destroy();
}

void PVE2GamePlayUtils::CreateSplitBullet(const GameEntity& from, const GameEntity& owner, const Vector3& offset,
                                          int32_t bulletCount, const PbProtocol::BulletInfosData& row, int32_t skillId,
                                          const BulletSplit& split, const Vector3& scale) {
    // The angles are numbered from 1. The first is that of the shot itself, and the second that of the first split.
    const int32_t angleNumber = split.curSplitCnt + 1;
    const float* wholeFan = EntryForLevel(split.splitAngles, angleNumber);
    const auto* transform = from.transformComponent();
    auto* effects = owner.actorLocalSkillEffectComponent();
    if (!wholeFan || !transform || !effects) return;
    // `offset` is added in world axes and doesn't turn with `from`.
    const Vector3 source = transform->GetPosition() + offset;
    for (int32_t i = 0; i < bulletCount; ++i) {
        const Vector3 direction =
            Rotated(transform->GetForward(), FanAngle(*wholeFan, bulletCount, i), transform->GetUp());
        // The target lies as far away as the bullet gets in its lifetime: 2 s at a speed of 5 give
        // a distance of 10.
        const Vector3 target = source + direction * (row.bullet_exist_time * row.bullet_speed);
        // `scale` must not contain the range upgrade yet, since `CreateSpiltBullet` applies it.
        effects->CreateSpiltBullet(skillId, {row, owner.Index(), source, target, scale}, split);
    }
}

REGISTER_ENTITY_COMPONENT(ActorLocalSkillEffectComponent)

}  // namespace Quillory
