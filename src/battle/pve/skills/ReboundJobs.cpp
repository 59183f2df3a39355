#include "battle/pve/skills/ReboundJobs.h"

#include "battle/GameLayers.h"
#include "engine/jobs/Jobs.h"

namespace Quillory {

using namespace PVE2GamePlayUtils;

static Vector3 ReflectAtWall(const Vector3& forward, const RaycastHit& wall) {
    return Reflect(forward.Normalized(), Horizontal(wall.normal).Normalized()).Normalized();
}

void BulletReboundCheckJob::Execute(size_t i) const {
    // The bullet flies to `targetPos`, and continues from there in the direction `nextFwd`.
    const PVE2ReboundBulletJobData& bullet = Bullets[i];
    // Without a hit, the ray leaves `point` at zero.
    const bool hitsWall = hits[i].point != Vector3();
    if (hitsWall) {
        legs[i] = {.targetPos = hits[i].point, .nextFwd = ReflectAtWall(bullet.forward, hits[i])};
    } else if (const auto leg = LegToRim(CenterPos, bullet.maxDis, bullet.pos, bullet.forward)) {
        // Stay inside the circle with the radius `maxDis` around the owner.
        legs[i] = *leg;
    } else {
        // The bullet would miss the circle, or fly exactly through its centre. In both cases, by design, it flies
        // backwards by the diameter of the circle, and then towards the centre.
        const Vector3 back = bullet.pos - Horizontal(bullet.forward).Normalized() * (2 * bullet.maxDis);
        legs[i] = {.targetPos = back, .nextFwd = Horizontal(CenterPos - back).Normalized()};
    }
}

void BulletBounceCheckJob::Execute(size_t i) const {
    const Vector3& forward = Bullets[i].forward;
    legs[i].nextFwd = hits[i].point != Vector3() ? ReflectAtWall(forward, hits[i]) : Horizontal(forward).Normalized();
}

// Starts the ray slightly ahead, because the bullet may still touch the wall that it has just bounced off.
void ReboundJobs::Aim(const Vector3& from, const Vector3& direction, float length) {
    constexpr float kClear = 0.01f;
    mRays.push_back({.origin = from + direction.Normalized() * kClear,
                     .direction = direction,
                     .length = length - kClear,
                     .layers = BattleLayers()._parabolaObstaclesMask});
}

void ReboundJobs::Cast() {
    mHits.assign(mRays.size(), {});
    mLegs.resize(mRays.size());
    Physics::CastBatch(mRays, mHits).Complete();
    mRays.clear();
}

std::span<const BulletLeg> ReboundJobs::Rebound(std::span<const PVE2ReboundBulletJobData> bullets,
                                                const Vector3& centre) {
    if (bullets.empty()) return {};
    for (const auto& bullet : bullets) Aim(bullet.pos, bullet.forward, bullet.maxDis);
    Cast();
    const BulletReboundCheckJob job{bullets, mHits, centre, mLegs};
    Jobs::ParallelFor(bullets.size(), AgentPerJob, [&](size_t i) { job.Execute(i); });
    return mLegs;
}

std::span<const BulletLeg> ReboundJobs::Bounce(std::span<const PVE2ReboundBulletJobData> bullets) {
    if (bullets.empty()) return {};
    // Find the surface off which each bullet bounces. The rays start behind the bullets.
    for (const auto& bullet : bullets)
        Aim(bullet.pos - bullet.forward * (bullet.maxDis / 2), bullet.forward, bullet.maxDis);
    Cast();
    const BulletBounceCheckJob job{bullets, mHits, mLegs};
    Jobs::ParallelFor(bullets.size(), AgentPerJob, [&](size_t i) { job.Execute(i); });

    // Then look for a wall in the new direction.
    for (size_t i = 0; i < bullets.size(); ++i) Aim(bullets[i].pos, Horizontal(mLegs[i].nextFwd), bullets[i].maxDis);
    Cast();
    for (size_t i = 0; i < bullets.size(); ++i) mLegs[i].targetPos = mHits[i].point;
    return mLegs;
}

}  // namespace Quillory
