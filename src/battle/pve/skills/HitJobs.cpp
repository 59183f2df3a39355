#include "battle/pve/skills/HitJobs.h"

#include <algorithm>
#include <cmath>

#include "engine/jobs/Jobs.h"

namespace Quillory {

namespace {

/// A quick test that rules out most pairs without a square root.
inline bool MayReach(const Vector3& a, const Vector3& b, float reach) {
    return std::max(std::abs(a.x - b.x), std::abs(a.z - b.z)) <= reach;
}

inline bool HurtsAt(const PVE2BulletJobData& bullet, const Vector3& point, float radius) {
    const float reach = radius + bullet.explosive_radius * bullet.scale;
    return MayReach(bullet.pos, point, reach) && Distance(bullet.pos, point) <= reach;
}

bool HurtsWithoutCollision(const PVE2BulletJobData& bullet) {
    return bullet.state == BulletState::Exploded ||
           (bullet.bulletType != PVEBulletType::Normal && bullet.bulletType != PVEBulletType::Spike);
}

/// Clears the first `count` lists. Creates missing lists, with space for `room` elements.
template <class T>
void PrepareLists(std::vector<std::vector<T>>& lists, size_t count, size_t room) {
    while (lists.size() < count) lists.emplace_back().reserve(room);
    for (size_t i = 0; i < count; ++i) lists[i].clear();
}

}  // namespace

void HitJobs::Clear() {
    std::exchange(mChain, {}).Complete();
    Positions.clear();
    Agents.clear();
    filters.clear();
    mSkillCount = 0;
}

HitJobs::SkillBullets& HitJobs::AddSkill(int32_t skillId) {
    if (mSkillCount == mSkills.size()) mSkills.emplace_back().collided.reserve(kMaxCollided);
    SkillBullets& skill = mSkills[mSkillCount++];
    skill.skillId = skillId;
    skill.bullets.clear();
    skill.collided.clear();
    return skill;
}

const HitJobs::SkillBullets* HitJobs::FindSkill(int32_t skillId) const {
    const auto found = std::ranges::find(Skills(), skillId, &SkillBullets::skillId);
    return found == Skills().end() ? nullptr : &*found;
}

bool HitJobs::Collides(int32_t skillId) const {
    return std::ranges::any_of(filters, [&](const TargetFilter& filter) {
        return filter.eCheckType == PVESkillCheckType::BulletCollisionCheck && filter.skillId == skillId;
    });
}

void HitJobs::Schedule(size_t batch) {
    constexpr size_t kUsualHitsPerTarget = 32;
    const size_t targets = filters.empty() ? 0 : Positions.size();
    PrepareLists(mFound, Positions.size(), kUsualHitsPerTarget);

    // First find out which bullets touch a target, because the damage depends on it.
    const auto collides = [this](const SkillBullets& skill) {
        return !skill.bullets.empty() && Collides(skill.skillId);
    };
    if (targets > 0 && std::ranges::any_of(Skills(), collides)) {
        mChain = Jobs::ScheduleRanges(targets, batch, Bind<&HitJobs::BulletCollisionCheckJob>(this));
        mChain = Jobs::ScheduleRanges(/*count=*/1, /*batch=*/1, Bind<&HitJobs::MergeCollisions>(this), mChain);
    }
    // Then run the other hit tests. If the jobs above weren't needed, `mChain` is empty, and there is nothing to wait
    // for.
    mChain = Jobs::ScheduleRanges(targets, batch, Bind<&HitJobs::CheckFilters>(this), mChain);
}

void HitJobs::Complete() {
    std::exchange(mChain, {}).Complete();

    // The jobs have sorted the hits by target. Sort them by hit test.
    PrepareLists(mHits, filters.size(), kMaxHits);
    for (size_t target = 0; target < Positions.size(); ++target) {
        for (const auto [filterIndex, bullet] : mFound[target]) {
            std::vector<SkillHit>& hits = mHits[filterIndex];
            if (hits.size() < kMaxHits) hits.push_back({static_cast<int32_t>(target), bullet});
        }
    }
}

/// Finds the bullets that touch a target. Only tests the skills whose bullets can collide.
void HitJobs::BulletCollisionCheckJob(size_t from, size_t to) {
    for (uint32_t skill = 0; skill < mSkillCount; ++skill) {
        if (!Collides(mSkills[skill].skillId)) continue;
        const std::span<const PVE2BulletJobData> bullets = mSkills[skill].bullets;
        for (size_t target = from; target < to; ++target) {
            const Vector3 point = HitPoint(target);
            const float radius = Agents[target].Radius;
            for (uint32_t slot = 0; slot < bullets.size(); ++slot) {
                const PVE2BulletJobData& bullet = bullets[slot];
                const float reach = radius + bullet.radius;
                // `MayReach` is a faster test that excludes most bullets.
                if (!MayReach(bullet.pos, point, reach) || bullet.state != BulletState::Flying) continue;
                if (Distance(bullet.pos, point) < reach) mFound[target].push_back({skill, slot});
            }
        }
    }
}

void HitJobs::MergeCollisions(size_t, size_t) {
    for (size_t target = 0; target < Positions.size(); ++target) {
        for (const auto [skillIndex, bulletIndex] : mFound[target]) {
            auto& collided = mSkills[skillIndex].collided;
            const auto bullet = static_cast<int32_t>(bulletIndex);
            if (collided.size() < kMaxCollided && std::ranges::find(collided, bullet) == collided.end())
                collided.push_back(bullet);
        }
        // `CheckFilters` uses the same list for its results.
        mFound[target].clear();
    }
}

void HitJobs::CheckFilters(size_t from, size_t to) {
    for (uint32_t filterIndex = 0; filterIndex < filters.size(); ++filterIndex) {
        const TargetFilter& filter = filters[filterIndex];
        const bool isBulletFilter = filter.eCheckType == PVESkillCheckType::BulletDamageCheck;
        const SkillBullets* skill = isBulletFilter ? FindSkill(filter.skillId) : nullptr;
        // A skill that wasn't added has no bullets.
        if (isBulletFilter && !skill) continue;
        for (size_t target = from; target < to; ++target) {
            if (isBulletFilter) {
                // Several bullets can hit the same target, so this function adds the hits itself.
                BulletDamageCheckJob(target, filterIndex, *skill);
                continue;
            }
            // Each of these functions returns false for filters of other types.
            const bool isHit = BulletExplosionCheckJob(target, filter) || SkillCollisionCheckJob(target, filter);
            if (isHit) mFound[target].push_back({.list = filterIndex});
        }
    }
}

void HitJobs::BulletDamageCheckJob(size_t target, uint32_t filterIndex, const SkillBullets& skill) {
    const Vector3 point = HitPoint(target);
    const float radius = Agents[target].Radius;
    for (const PVE2BulletJobData& bullet : skill.bullets) {
        if (!HurtsAt(bullet, point, radius)) continue;
        // A bullet that explodes on contact hurts all targets in reach, but only if it has touched one in this step.
        const auto indexInSkill = static_cast<int32_t>(&bullet - skill.bullets.data());
        const bool hasTouchedTarget = std::ranges::find(skill.collided, indexInSkill) != skill.collided.end();
        const uint32_t bulletKey = bullet.idx;
        if (HurtsWithoutCollision(bullet) || hasTouchedTarget)
            mFound[target].push_back({.list = filterIndex, .bullet = bulletKey});
    }
}

bool HitJobs::BulletExplosionCheckJob(size_t target, const TargetFilter& filter) const {
    return filter.eCheckType == PVESkillCheckType::BulletAOEDamageCheck &&
           Distance(filter.filterPos, Positions[target]) < Agents[target].Radius + filter.damageCheckRadius;
}

bool HitJobs::SkillCollisionCheckJob(size_t target, const TargetFilter& filter) const {
    const MassAgentData& agent = Agents[target];
    const bool isCooledDown = agent.lastDamageTime == 0 || CurrentTime >= agent.lastDamageTime + agent.damageInterval;
    const bool due = filter.eCheckType == PVESkillCheckType::PlayerAOEDamageCheck ||
                     (filter.eCheckType == PVESkillCheckType::MonsterCollisionCheck && isCooledDown);
    return due && Distance(PlayerPos, Positions[target]) < agent.Radius + filter.damageCheckRadius;
}

}  // namespace Quillory
