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

/// Draws particles towards a point, the harder the nearer they are to it.
struct HomingParticleUpdateJob {
    Vector3 targetPos, srcPos;
    float deltaTime = 0, delayTime = 0, speed = 0, maxSpeed = 0;

    /// Steers the particles, which are in that space; none for the world.
    void Execute(std::span<Particle> particles, const Transform* space) const;
};

struct ParticleVolley {
    int32_t nBulletCount = 0;
    /// Where the bullets explode, wherever their particles hit.
    Vector3 targetPos;
    /// The target, the owner and the scene's walls, of which each may be none.
    Transform* target = nullptr;
    GameEntity* owner = nullptr;
    const SceneParticleTriggerHelper* sceneTrigger = nullptr;
    int32_t skillId = 0;
    const PbProtocol::BulletInfosData& row;
    PVEBulletMode bulletMode = PVEBulletMode::HomingParticleBullet;
};

/// Beside a particle system whose particles are the bullets of a skill.
class PVE2ParticleBulletTrigger final : public Component, public ParticleListener {
public:
    /// Whether it steers within the update of the particles, and not late in the frame.
    bool useJobSystem = false;
    /// The strength of the steering, and the most metres a second.
    float speed = 10, maxSpeed = 50;
    /// Seconds over which a turn is spread.
    float homingDelay = 1;
    FIELDS(PVE2ParticleBulletTrigger, useJobSystem, speed, maxSpeed, homingDelay)

    /// Takes a new volley, ahead of the effect's start, and forgets the last one.
    void Fire(const ParticleVolley& volley);
    /// Reports all bullets as exploded.
    void OnStop();

    void OnParticleUpdateJob(std::span<Particle> particles) override;
    void OnParticleTrigger() override;

protected:
    void Awake() override;
    void LateUpdate() override;

private:
    void SetColliders(const ParticleVolley& volley) const;
    bool Steers() const;
    void Report(uint32_t bullet) const;

    Ref<ParticleSystem> masterPS;
    Ref<Transform> targetTrans;
    EntityRef mOwner;
    int32_t currentSkillId = 0;
    PVEBulletMode curBulletMode = PVEBulletMode::HomingParticleBullet;
    HomingParticleUpdateJob homingJob;
    /// The keys of the bullets, which explode in this order, and the next of them.
    std::vector<uint32_t> allParticles;
    size_t triggerParticleIdx = 0;
};

}  // namespace Quillory
