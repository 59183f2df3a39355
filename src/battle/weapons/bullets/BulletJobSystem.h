#pragma once

#include "battle/weapons/bullets/FlyingBullet.h"
#include "battle/weapons/bullets/Impacts.h"
#include "ecs/framework/CommonSystem.h"
#include "engine/jobs/Jobs.h"

namespace Quillory {

/// One ray bullet's flight of one frame, which touches nothing else.
struct BulletProcessJob {
    EntityRef entity;
    Vector3 position, forward;
    /// The place that the bullet is aimed at; zero for none.
    Vector3 targetPosition;
    float flyDistance = 0, bulletDistance = 0;
    bool bToDestroyFlag = false, bAddSFXFlag = false;

    void Execute();
};

/// A mover of the first five types of bullets with fewer rules, which flies rays on the worker threads. A world that
/// has it in place of the `BulletSystem` calls `Execute` in each frame ahead of the clean-up.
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
    void Fly(const FlyingBullet& bullet, float step);
    void AddRay(const FlyingBullet& bullet, float step);
    void Apply(const BulletProcessJob& ray);
    static void AimBeam(const FlyingBullet& bullet);
    void AddDestory(const FlyingBullet& bullet, bool isBodyDamage);
    void inDamageScope(const FlyingBullet& bullet, bool isBodyDamage);

    /// The bullets of the battle world.
    const Group<GameEntity>* mBullets = nullptr;
    size_t MAX_BULLET_COUNT = 200;
    /// The rays, which are the job's from `Execute` to `Cleanup`.
    std::vector<BulletProcessJob> mRays;
    JobHandle m_hBulletUpdate;
    SpentBullets mSpent;
    Impacts::Targets mTargets;
};

}  // namespace Quillory
