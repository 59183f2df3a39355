#include "engine/particles/ParticleSystemRenderer.h"

#include "engine/particles/ParticleSystem.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

void ParticleSystemRenderer::AppendDrawn(std::vector<DrawnParticle>& drawn) const {
    if (const auto* system = GetComponent<ParticleSystem>()) system->AppendDrawn(drawn);
}

// Encloses all particles as they are drawn. Like `GetExtent`, the result may be a little too large.
Bounds ParticleSystemRenderer::WorldBounds() const {
    const auto* system = GetComponent<ParticleSystem>();
    if (!system || system->ParticleCount() == 0) return {GetTransform().Position(), {}};
    const ParticleSystem::Extent extent = system->GetExtent();
    // How far the drawn shapes extend beyond the centres of the particles.
    float reach = extent.size;
    if (mode == ParticleRenderMode::Stretched) {
        reach += extent.size * std::abs(lengthScale) + extent.speed * std::abs(velocityScale);
    } else if (mode == ParticleRenderMode::Mesh && mesh) {
        reach *= mesh->GetBounds().center.Length() + mesh->GetBounds().extents.Length();
    }
    return {extent.positions.center, extent.positions.extents + Vector3::One() * reach};
}

bool ParticleSystemRenderer::IsEmpty() const {
    const auto* system = GetComponent<ParticleSystem>();
    return !system || system->ParticleCount() == 0;
}

REGISTER_COMPONENT(ParticleSystemRenderer)

}  // namespace Quillory
