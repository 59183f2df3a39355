#pragma once

#include <span>
#include <vector>

#include "battle/pve/skills/BulletJobData.h"
#include "battle/pve/skills/SkillGeometry.h"
#include "engine/physics/Physics.h"

namespace Quillory {

/// The next leg of each bullet: off the wall that its ray has hit, else off the rim of its circle.
struct BulletReboundCheckJob {
    std::span<const PVE2ReboundBulletJobData> Bullets;
    std::span<const RaycastHit> hits;
    Vector3 CenterPos;
    std::span<BulletLeg> legs;

    void Execute(size_t i) const;
};

/// The direction of each bullet after the surface that its ray has hit; level without one.
struct BulletBounceCheckJob {
    std::span<const PVE2ReboundBulletJobData> Bullets;
    std::span<const RaycastHit> hits;
    std::span<BulletLeg> legs;

    void Execute(size_t i) const;
};

/// Casts the rays and runs the jobs. An answer has a leg for each bullet, and lasts until the next question.
class ReboundJobs {
public:
    std::span<const BulletLeg> Rebound(std::span<const PVE2ReboundBulletJobData> bullets, const Vector3& centre);
    /// The next leg of each bouncing bullet. Its target is the wall within the next hop, or zero.
    std::span<const BulletLeg> Bounce(std::span<const PVE2ReboundBulletJobData> bullets);

private:
    static constexpr size_t AgentPerJob = 16;

    void Aim(const Vector3& from, const Vector3& direction, float length);
    /// Casts the rays that were aimed since the last time.
    void Cast();

    std::vector<CastCommand> mRays;
    std::vector<RaycastHit> mHits;
    std::vector<BulletLeg> mLegs;
};

}  // namespace Quillory
