#include "battle/pve/skills/PVE2ParticleBulletTrigger.h"

#include <cmath>

#include "assets/pools/AssetPool.h"
#include "battle/match/scenery/SceneParticleTriggerHelper.h"
#include "battle/pve/skills/ActorLocalSkillEffectComponent.h"
#include "engine/physics/Collider.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Time.h"

namespace Quillory {

/// Returns whether this is the position of objects that have returned to their pool.
static bool IsPositionInPool(const Vector3& position) {
    return position.x == AssetPool::OutScreenPosition.x && position.y == AssetPool::OutScreenPosition.y;
}

/// Don't correct this formula, or the paths of the particles would change. It mixes distances with squared ones, and
/// world space with the particles' own space. `speed` is a strength without a unit.
void HomingParticleUpdateJob::Execute(std::span<Particle> particles, const Transform* space) const {
    // Don't steer the particles if the source or the target is back in its pool, and so no longer in the scene.
    if (IsPositionInPool(srcPos) || IsPositionInPool(targetPos)) return;
    const Vector3 target = space ? space->InverseTransformPoint(targetPos) : targetPos;
    const float totalSquaredDistance = (targetPos - srcPos).SquaredLength() + 0.001f;
    // How far the particles turn in this step, from 0 to 1. `delayTime` is in hundredths of a second.
    const float turn = Clamp01(deltaTime / (delayTime + 0.0001f) * 100);
    for (Particle& particle : particles) {
        const Vector3 offset = target - particle.position;
        // About 0 if the particle flies away from the target, and 2 if it flies towards it.
        const float heading = Dot(particle.velocity.Normalized(), offset.Normalized()) + 1.001f;
        // About 0 at the start of the flight. Increases as the particle approaches the target.
        const float pull = std::abs(totalSquaredDistance - offset.SquaredLength()) * heading;
        const Vector3 targetVelocity = particle.velocity + offset * (speed * 0.01f * pull);
        particle.velocity = ClampMagnitude(Slerp(particle.velocity, targetVelocity, turn), maxSpeed);
    }
}

void PVE2ParticleBulletTrigger::Awake() {
    masterPS = GetComponent<ParticleSystem>();
    homingJob = {.deltaTime = Time::DeltaTime(), .delayTime = homingDelay, .speed = speed, .maxSpeed = maxSpeed};
}

void PVE2ParticleBulletTrigger::Fire(const ParticleVolley& volley) {
    mOwner = volley.owner;
    targetTrans = volley.target;
    curBulletMode = volley.bulletMode;
    currentSkillId = volley.skillId;
    // A swarm flies to a fixed point, while homing particles follow `targetTrans`.
    if (curBulletMode == PVEBulletMode::SwarmParticleBullet) homingJob.targetPos = volley.targetPos;

    // Emit one particle for each bullet, all at the same time. `OnParticleTrigger` is called when particles hit the
    // target or a wall.
    if (masterPS) {
        SetColliders(volley);
        ParticleEmission& emission = masterPS->emission;
        emission.rate = 0.0f;
        if (emission.bursts.empty()) emission.bursts.emplace_back();
        emission.bursts.front().count = volley.nBulletCount;
        // Only has an effect if the particle system repeats the burst.
        emission.bursts.front().interval = 1;
    }

    // Create the bullets. Their keys are in the order in which `OnParticleTrigger` reports them.
    triggerParticleIdx = 0;
    allParticles.clear();
    auto* effects = mOwner ? mOwner->actorLocalSkillEffectComponent() : nullptr;
    for (int32_t i = 0; effects && i < volley.nBulletCount; ++i)
        allParticles.push_back(effects->CreateParticleBullet(volley.skillId, volley.targetPos, volley.row));
}

void PVE2ParticleBulletTrigger::SetColliders(const ParticleVolley& volley) const {
    size_t slot = 0;
    if (curBulletMode == PVEBulletMode::HomingParticleBullet && volley.target)
        masterPS->trigger.SetCollider(slot++, volley.target->Object().GetComponent<Collider>());
    if (!volley.sceneTrigger) return;
    for (const auto& wall : volley.sceneTrigger->triggerColliders) masterPS->trigger.SetCollider(slot++, wall.Get());
}

bool PVE2ParticleBulletTrigger::Steers() const {
    if (targetTrans) return !IsPositionInPool(targetTrans->Position());
    return curBulletMode != PVEBulletMode::HomingParticleBullet;
}

// Steers the particles towards their target.
void PVE2ParticleBulletTrigger::LateUpdate() {
    if (!masterPS || !Steers()) return;
    HomingParticleUpdateJob job = homingJob;
    if (curBulletMode == PVEBulletMode::HomingParticleBullet) job.targetPos = targetTrans->Position();
    job.srcPos = GetTransform().Position();
    job.delayTime = homingDelay;
    job.speed = speed;
    job.maxSpeed = maxSpeed;
    if (useJobSystem) {
        // The particle system calls `OnParticleUpdateJob`, which executes the job. Don't set `deltaTime` here: the
        // paths of the particles depend on its value from `Awake`.
        homingJob = job;
    } else {
        job.deltaTime = Time::DeltaTime();
        job.Execute(masterPS->Particles(), masterPS->Space());
    }
}

void PVE2ParticleBulletTrigger::OnParticleUpdateJob(std::span<Particle> particles) {
    if (useJobSystem && masterPS && Steers()) homingJob.Execute(particles, masterPS->Space());
}

void PVE2ParticleBulletTrigger::OnParticleTrigger() {
    size_t hits = masterPS ? masterPS->Entered().size() : 0;
    while (hits > 0 && triggerParticleIdx < allParticles.size()) {
        const uint32_t bullet = allParticles[triggerParticleIdx];
        ++triggerParticleIdx;
        --hits;
        Report(bullet);
    }
}

void PVE2ParticleBulletTrigger::OnStop() {
    for (const uint32_t bullet : allParticles) Report(bullet);
}

void PVE2ParticleBulletTrigger::Report(uint32_t bullet) const {
    auto* effects = mOwner ? mOwner->actorLocalSkillEffectComponent() : nullptr;
    if (auto* bullets = effects ? effects->Bullets(currentSkillId) : nullptr) bullets->OnParticleBulletExploded(bullet);
}

REGISTER_COMPONENT(PVE2ParticleBulletTrigger)

}  // namespace Quillory
