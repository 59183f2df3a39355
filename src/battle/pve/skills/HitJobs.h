#pragma once

#include <span>
#include <vector>

#include "battle/movement/MassAgentData.h"
#include "battle/pve/skills/BulletJobData.h"
#include "battle/pve/skills/TargetFilter.h"
#include "engine/jobs/Job.h"

namespace Quillory {

/// A hit found by a hit test: the index of the target and, for a bullet hit, the bullet's key.
struct SkillHit {
    int32_t target = 0;
    uint32_t bullet = 0;

    bool operator==(const SkillHit&) const = default;
};

/// Runs the hit tests of one actor's skills against its enemies, on several threads. Fill in copies of the data, call
/// `Schedule` and `Complete`, then read the hits.
///
/// The number of threads doesn't affect the result: each target has its own list of hits, and the lists are joined in
/// the order of the targets. Reuse the object to avoid allocations.
class HitJobs {
public:
    /// `kMaxHits`: maximum number of hits per hit test. `kMaxCollided`: maximum number of bullets per skill that can
    /// touch a target.
    static constexpr size_t kMaxHits = 512, kMaxCollided = 128;

    struct SkillBullets {
        int32_t skillId = 0;
        std::vector<PVE2BulletJobData> bullets;
        /// Indices of the bullets that touch a target.
        std::vector<int32_t> collided;
    };

    std::vector<Vector3> Positions;
    std::vector<MassAgentData> Agents;
    /// The hit tests to run.
    std::vector<TargetFilter> filters;
    Vector3 PlayerPos;
    float CurrentTime = 0;

    HitJobs() = default;
    HitJobs(const HitJobs&) = delete;
    ~HitJobs() { mChain.Complete(); }

    /// Removes all targets, hit tests and skills.
    void Clear();
    /// Adds a skill. The caller has to add its bullets.
    SkillBullets& AddSkill(int32_t skillId);
    /// Returns a skill that was added with `AddSkill`, or null.
    const SkillBullets* FindSkill(int32_t skillId) const;
    std::span<const SkillBullets> Skills() const { return std::span(mSkills).first(mSkillCount); }

    /// Starts the jobs. Each of them handles `batch` targets.
    void Schedule(size_t batch);
    /// Waits for the jobs. Afterwards, `HitsOf` returns the hits of each hit test.
    void Complete();
    std::span<const SkillHit> HitsOf(size_t filterIndex) const { return mHits[filterIndex]; }

private:
    /// A hit on a target. If `CheckFilters` has found it, `list` is an index in `filters`, and `bullet` is the bullet's
    /// key. If `BulletCollisionCheckJob` has found it, `list` is an index in `mSkills`, and `bullet` is the bullet's
    /// index in the skill.
    struct Finding {
        uint32_t list = 0, bullet = 0;
    };

    Vector3 HitPoint(size_t target) const { return Positions[target] + Vector3::Up() * Agents[target].Height; }
    bool Collides(int32_t skillId) const;

    void BulletCollisionCheckJob(size_t from, size_t to);
    /// Moves the results of `BulletCollisionCheckJob` to `SkillBullets::collided`. Runs as a single job, whose
    /// parameters have no meaning.
    void MergeCollisions(size_t, size_t);
    /// Runs all hit tests for a range of targets, except those of `BulletCollisionCheckJob`.
    void CheckFilters(size_t from, size_t to);
    /// Adds the hits of a skill's bullets on one target to `mFound`. `filterIndex` is the index of the hit test in
    /// `filters`.
    void BulletDamageCheckJob(size_t target, uint32_t filterIndex, const SkillBullets& skill);
    bool BulletExplosionCheckJob(size_t target, const TargetFilter& filter) const;
    bool SkillCollisionCheckJob(size_t target, const TargetFilter& filter) const;

    /// Only the first `mSkillCount` elements are in use. The others are kept for their memory.
    std::vector<SkillBullets> mSkills;
    size_t mSkillCount = 0;
    /// The hits on each target, as the jobs find them.
    std::vector<std::vector<Finding>> mFound;
    /// The hits of each hit test: the result.
    std::vector<std::vector<SkillHit>> mHits;
    JobHandle mChain;
};

}  // namespace Quillory
