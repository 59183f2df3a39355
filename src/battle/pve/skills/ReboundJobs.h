#pragma once

#include <span>
#include <vector>

#include "battle/pve/skills/BulletJobData.h"
#include "battle/pve/skills/SkillGeometry.h"
#include "engine/physics/Physics.h"

namespace Quillory {

/// Calculates the next `BulletLeg` of each bullet. The bullet flies to the wall hit by its ray, and rebounds there. If
/// the ray hit nothing, the bullet rebounds at the edge of the circle around its owner.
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

/// Casts rays ahead of the bullets, and runs the jobs above. The functions return one `BulletLeg` for each bullet. The
/// result is valid until the next call.
class ReboundJobs {
public:
    std::span<const BulletLeg> Rebound(std::span<const PVE2ReboundBulletJobData> bullets, const Vector3& centre);
    /// Calculates where bouncing bullets fly next. `targetPos` is the point where the bullet will hit a wall, or zero
    /// if there is no wall within `maxDis` metres.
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
