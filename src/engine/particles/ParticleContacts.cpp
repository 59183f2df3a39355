#include "engine/particles/ParticleSpace.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Layers.h"

namespace Quillory {

namespace {

/// Particles that hit a surface are placed this far in front of it, in metres.
constexpr float kParticleSkin = 0.002f;
/// Maximum number of colliders that are checked for each particle in one step.
constexpr size_t kParticleHits = 16;

/// Returns a bit mask of the layers; all layers if there are no names.
uint32_t MaskOfLayers(const std::vector<std::string>& names) {
    uint32_t mask = names.empty() ? ~0u : 0;
    for (const std::string& name : names) {
        if (const int layer = Layers::NameToLayer(name); layer >= 0) mask |= 1u << layer;
    }
    return mask;
}

/// Returns a bit mask of the layers that contain colliders of this list.
uint32_t LayersOf(const std::vector<Ref<Collider>>& colliders) {
    uint32_t mask = 0;
    for (const Ref<Collider>& collider : colliders) {
        if (collider) mask |= 1u << collider->Object().Layer();
    }
    return mask;
}

/// Lets a particle bounce off a surface. This only changes its own velocity: `velocityOverLifetime` keeps pushing it in
/// the same direction.
void Bounce(Particle& particle, const RaycastHit& surface, const ParticleCollision& rule, const ParticleSpace& space) {
    const Vector3 ownVelocity = space.VectorToWorld(particle.velocity);
    // Negative if the particle moves towards the surface.
    const float approach = std::min(0.0f, Dot(ownVelocity, surface.normal));
    const Vector3 bounced = ownVelocity - surface.normal * (approach * (1 + rule.bounce));
    particle.velocity = space.VectorFromWorld(bounced * (1 - Clamp01(rule.dampen)));
    particle.position = space.PointFromWorld(surface.point + surface.normal * kParticleSkin);
    if (rule.lifetimeLoss > 0) particle.age += particle.lifetime * rule.lifetimeLoss;
}

}  // namespace

void ParticleTrigger::SetCollider(size_t slot, Collider* collider) {
    if (slot >= colliders.size()) colliders.resize(slot + 1);
    colliders[slot] = collider;
}

// Checks the path of each particle in this step. The particles have already moved, so they are at the end of it.
void ParticleSystem::Collide(float step) {
    const ParticleSpace space{Space()};
    const QueryFilter filter{.layers = MaskOfLayers(collision.layers)};
    std::array<RaycastHit, kParticleHits> hits;
    for (Particle& particle : mParticles) {
        // Find the first solid collider on the particle's path in this step. The hits are sorted by distance. A new
        // particle has only moved since it was emitted, which is `age` seconds ago.
        const Vector3 totalVelocity = space.VectorToWorld(VelocityOf(particle));
        const Vector3 movement = totalVelocity * std::min(step, particle.age);
        const Vector3 from = space.PointToWorld(particle.position) - movement;
        const int count = Physics::RaycastNonAlloc(from, movement, hits, movement.Length(), filter);
        const auto found = std::span(hits).first(count);
        const auto hit =
            std::ranges::find_if(found, [](const RaycastHit& candidate) { return !candidate.collider->IsTrigger(); });
        if (hit == found.end()) continue;
        mCollisions.push_back({hit->point, hit->normal, totalVelocity, hit->collider});
        Bounce(particle, *hit, collision, space);
    }
}

// Checks whether each particle has touched one of the system's triggers in this step. The particles have already moved.
void ParticleSystem::Trigger(float step) {
    const QueryFilter filter{.layers = LayersOf(trigger.colliders)};
    if (!filter.layers) return;

    const ParticleSpace space{Space()};
    // Factor from a particle's size to the radius with which it touches triggers.
    const float radiusPerSize = std::abs(GetTransform().LossyScale().x) * trigger.radiusScale / 2;
    const auto isTrigger = [&](const Ref<Collider>& collider) {
        return std::ranges::find(trigger.colliders, collider) != trigger.colliders.end();
    };
    std::array<Ref<Collider>, kParticleHits> found;
    for (Particle& particle : mParticles) {
        const Vector3 at = space.PointToWorld(particle.position);
        const float radius = std::max(kParticleSkin, particle.startSize.x * radiusPerSize);
        // Check the particle's whole path in this step. Otherwise, fast particles would pass through thin colliders.
        const Vector3 movement = space.VectorToWorld(VelocityOf(particle)) * std::min(step, particle.age);
        const int count = Physics::OverlapCapsuleNonAlloc(at - movement, at, radius, found, filter);

        const bool wasInside = particle.inside;
        particle.inside = std::ranges::any_of(std::span(found).first(count), isTrigger);
        const bool hasEntered = particle.inside && !wasInside;
        if (!hasEntered) continue;
        mEntered.push_back(particle);
        if (trigger.kill) particle.age = particle.lifetime;
    }
}

}  // namespace Quillory
