#pragma once

#include "battle/weapons/bullets/FlyingBullet.h"
#include "battle/weapons/bullets/Impacts.h"
#include "ecs/framework/CommonSystem.h"
#include "engine/jobs/Jobs.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

/// Moves one ray bullet for one frame. Only changes its own data, so that it can run on a worker thread. `Cleanup` then
/// copies the result to the bullet.
struct BulletProcessJob {
    EntityRef entity;
    Vector3 position, forward;
    /// Position of the bullet's target. Zero if it has none.
    Vector3 targetPosition;
    /// `flyDistance`: metres to fly in this frame. `bulletDistance`: metres left until the end of the flight; only used
    /// without a target.
    float flyDistance = 0, bulletDistance = 0;
    /// `bToDestroyFlag`: the flight is over. `bAddSFXFlag`: the bullet has reached its target and shows a hit effect.
    bool bToDestroyFlag = false, bAddSFXFlag = false;

    void Execute();
};

/// A simpler alternative to `BulletSystem`: only handles the first five types of bullets, but moves ray bullets on
/// worker threads. A world that uses this system calls `Execute` in each frame, before `Cleanup`.
class BulletJobSystem final : public ISystem,
                              public IInitializeSystem,
                              public ISetupSystem,
                              public ICleanupSystem,
                              public ITearDownSystem {
public:
    ~BulletJobSystem() override { m_hBulletUpdate.Complete(); }

    void Initialize() override;
    void SetUp() override { Initialize(); }
    void Execute();
    void Cleanup() override;
    void TearDown() override;

private:
    void _resizeBulletCache(size_t bullets);
    /// Moves a bullet by `step` metres, in a way that depends on its type.
    void Fly(const FlyingBullet& bullet, float step);
    /// Lets the job move a ray bullet.
    void AddRay(const FlyingBullet& bullet, float step);
    void Apply(const BulletProcessJob& ray);
    static void AimBeam(const FlyingBullet& bullet);
    /// Ends the bullet's flight. Except for ray and laser bullets, also hurts the enemies nearby: as if they were hit
    /// on the head if the bullet has hit an actor, otherwise as if they were hit on the body.
    void AddDestory(const FlyingBullet& bullet, bool hasHitActor = false);
    /// Hurts the enemies around the bullet, on the body or on the head. This may destroy the bullet. Does nothing for
    /// ray and laser bullets.
    void inDamageScope(const FlyingBullet& bullet, bool isBodyDamage);

    const Group<GameEntity>* mBullets = nullptr;
    size_t MAX_BULLET_COUNT = 200;
    /// Ray bullets that fly in this frame. Between `Execute` and `Cleanup`, only the job may access them.
    std::vector<BulletProcessJob> mRays;
    JobHandle m_hBulletUpdate;
    SpentBullets mSpent;
    Impacts::Targets mTargets;
};

}  // namespace Quillory
