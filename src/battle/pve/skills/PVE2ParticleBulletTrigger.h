#pragma once

#include <span>
#include <vector>

#include "ecs/world/GameEntity.h"
#include "engine/content/FieldList.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/scene/Component.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class SceneParticleTriggerHelper;

enum class PVEBulletMode { NormalBullet, HomingParticleBullet, SwarmParticleBullet };
ENUM_NAMES(PVEBulletMode, "NormalBullet", "HomingParticleBullet", "SwarmParticleBullet")

/// Steers particles towards a point. The pull increases as they get closer.
struct HomingParticleUpdateJob {
    Vector3 targetPos, srcPos;
    float deltaTime = 0, delayTime = 0, speed = 0, maxSpeed = 0;

    /// `space` is the coordinate system of the particles, or null for world space.
    void Execute(std::span<Particle> particles, const Transform* space) const;
};

struct ParticleVolley {
    int32_t nBulletCount = 0;
    /// Position at which the bullets explode, even if their particles hit something elsewhere.
    Vector3 targetPos;
    /// `target`, `owner` and `sceneTrigger` may be null. `sceneTrigger` contains the walls that the particles can hit.
    Transform* target = nullptr;
    GameEntity* owner = nullptr;
    const SceneParticleTriggerHelper* sceneTrigger = nullptr;
    int32_t skillId = 0;
    const PbProtocol::BulletInfosData& row;
    PVEBulletMode bulletMode = PVEBulletMode::HomingParticleBullet;
};

/// Treats the particles of a particle system as the bullets of a skill. Attached to the particle system's object.
class PVE2ParticleBulletTrigger final : public Component, public ParticleListener {
public:
    /// Whether the particles are steered during the particle system's update instead of in `LateUpdate`.
    bool useJobSystem = false;
    /// `speed`: how strongly the particles are pulled towards the target; it has no unit. `maxSpeed`: maximum speed of
    /// the particles in metres per second.
    float speed = 10, maxSpeed = 50;
    /// Approximate time for a particle to turn towards the target, in hundredths of a second.
    float homingDelay = 1;
    FIELDS(PVE2ParticleBulletTrigger, useJobSystem, speed, maxSpeed, homingDelay)

    /// Replaces the last volley with a new one. Call this before the effect starts.
    void Fire(const ParticleVolley& volley);
    /// Reports all bullets as exploded.
    void OnStop();

    void OnParticleUpdateJob(std::span<Particle> particles) override;
    /// Called when particles have hit a collider. It isn't known which bullet a particle represents, so the next
    /// bullets in the list are reported as exploded.
    void OnParticleTrigger() override;

protected:
    void Awake() override;
    void LateUpdate() override;

private:
    void SetColliders(const ParticleVolley& volley) const;
    /// Returns whether the particles are steered. If they follow a target, this requires that it still exists.
    bool Steers() const;
    void Report(uint32_t bullet) const;

    Ref<ParticleSystem> masterPS;
    Ref<Transform> targetTrans;
    EntityRef mOwner;
    int32_t currentSkillId = 0;
    PVEBulletMode curBulletMode = PVEBulletMode::HomingParticleBullet;
    /// Settings for the next call of `OnParticleUpdateJob`.
    HomingParticleUpdateJob homingJob;
    /// Keys of the bullets, in the order in which they explode, and the index of the next one.
    std::vector<uint32_t> allParticles;
    size_t triggerParticleIdx = 0;
};

}  // namespace Quillory
