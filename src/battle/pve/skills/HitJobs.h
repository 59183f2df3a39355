#pragma once

#include <span>
#include <vector>

#include "battle/movement/MassAgentData.h"
#include "battle/pve/skills/BulletJobData.h"
#include "battle/pve/skills/TargetFilter.h"
#include "engine/jobs/Job.h"

namespace Quillory {

/// What a filter has found: a target by its slot, and for a filter of bullets the key of the one that reached it.
struct SkillHit {
    int32_t target = 0;
    uint32_t bullet = 0;

    bool operator==(const SkillHit&) const = default;
};

/// The hit tests of one actor's filters against his enemies, on copies. Fill it, `Schedule`, `Complete`, read. Each
/// target is one work item with a list of its own, and the lists are joined in their order: any number of threads
/// gives the same. It keeps its memory from pass to pass.
class HitJobs {
public:
    /// The most hits of a filter, and the most bullets of a skill that touch a target, in one pass.
    static constexpr size_t kMostHits = 512, kMostCollided = 128;

    struct SkillBullets {
        int32_t skillId = 0;
        std::vector<PVE2BulletJobData> bullets;
        /// The slots of the bullets that touch a target.
        std::vector<int32_t> collided;
    };

    std::vector<Vector3> Positions;
    std::vector<MassAgentData> Agents;
    /// The filters that are due.
    std::vector<TargetFilter> filters;
    Vector3 PlayerPos;
    float CurrentTime = 0;

    HitJobs() = default;
    HitJobs(const HitJobs&) = delete;
    ~HitJobs() { mChain.Complete(); }

    /// Begins anew, without targets, filters and skills.
    void Clear();
    /// Adds a skill, to be filled with its bullets.
    SkillBullets& AddSkill(int32_t skillId);
    /// The skill's bullets; none for one that was not added.
    const SkillBullets* FindSkill(int32_t skillId) const;
    std::span<const SkillBullets> Skills() const { return std::span(mSkills).first(mSkillCount); }

    /// Starts the jobs, with so many targets in a row on one thread.
    void Schedule(size_t batch);
    void Complete();
    std::span<const SkillHit> HitsOf(size_t filter) const { return mHits[filter]; }

private:
    /// What a work item has found: the slot of a skill and of its bullet, or a filter and the key of a bullet.
    struct Finding {
        uint32_t list = 0, bullet = 0;
    };

    Vector3 HitPoint(size_t target) const { return Positions[target] + Vector3::Up() * Agents[target].Height; }
    bool Collides(int32_t skillId) const;

    void BulletCollisionCheckJob(size_t from, size_t to);
    void JoinCollisions(size_t, size_t);
    void CheckFilters(size_t from, size_t to);
    void BulletDamageCheckJob(size_t target, uint32_t filter, const SkillBullets& skill);
    bool BulletExplosionCheckJob(size_t target, const TargetFilter& filter) const;
    bool SkillCollisionCheckJob(size_t target, const TargetFilter& filter) const;

    std::vector<SkillBullets> mSkills;
    size_t mSkillCount = 0;
    std::vector<std::vector<Finding>> mFound;
    std::vector<std::vector<SkillHit>> mHits;
    JobHandle mChain;
};

}  // namespace Quillory
