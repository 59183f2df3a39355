#pragma once

#include <span>
#include <vector>

#include "battle/pve/skills/BulletJobData.h"
#include "battle/pve/skills/SkillGeometry.h"
#include "engine/physics/Physics.h"

namespace Quillory {

/// Calculates a bullet's next leg after it bounces off the wall hit by its ray. If the ray hit nothing, the bullet
/// bounces off the edge of its circle.
struct BulletReboundCheckJob {
    std::span<const PVE2ReboundBulletJobData> Bullets;
    std::span<const RaycastHit> hits;
    Vector3 CenterPos;
    std::span<BulletLeg> legs;

    void Execute(size_t i) const;
};

/// Calculates the direction in which a bullet bounces off the surface hit by its ray. If the ray hit nothing, the
/// bullet continues horizontally.
struct BulletBounceCheckJob {
    std::span<const PVE2ReboundBulletJobData> Bullets;
    std::span<const RaycastHit> hits;
    std::span<BulletLeg> legs;

    void Execute(size_t i) const;
};

/// Casts the rays and runs the jobs. The functions return one leg per bullet. The legs are valid until the next call.
class ReboundJobs {
public:
    std::span<const BulletLeg> Rebound(std::span<const PVE2ReboundBulletJobData> bullets, const Vector3& centre);
    /// Calculates the next leg of bouncing bullets. The leg's target is the first wall within the next jump, or zero if
    /// there is no wall.
    std::span<const BulletLeg> Bounce(std::span<const PVE2ReboundBulletJobData> bullets);

private:
    static constexpr size_t AgentPerJob = 16;

    void Aim(const Vector3& from, const Vector3& direction, float length);
    /// Casts the rays that `Aim` has added since the last call.
    void Cast();

    std::vector<CastCommand> mRays;
    std::vector<RaycastHit> mHits;
    std::vector<BulletLeg> mLegs;
};

}  // namespace Quillory
