#pragma once

#include "engine/content/EnumNames.h"
#include "engine/particles/Particle.h"
#include "engine/render/Mesh.h"
#include "engine/render/Renderer.h"

namespace Quillory {

/// `Stretched` particles are aligned with their velocity. `Horizontal` particles lie flat on the ground.
enum class ParticleRenderMode { Billboard, Stretched, Horizontal, Mesh };
ENUM_NAMES(ParticleRenderMode, "billboard", "stretched", "horizontal", "mesh")

/// Draws the particles of the `ParticleSystem` on the same object.
class ParticleSystemRenderer final : public Renderer {
public:
    ParticleRenderMode mode = ParticleRenderMode::Billboard;
    /// The length of a stretched particle is `size.y * lengthScale + speed * velocityScale`.
    float lengthScale = 2;
    float velocityScale = 0;
    AssetRef<Mesh> mesh;

    /// Appends all particles to `drawn`, oldest first, in world space and with their current size and colour.
    void AppendDrawn(std::vector<DrawnParticle>& drawn) const;
    Bounds WorldBounds() const override;
    /// Returns whether there are no particles.
    bool IsEmpty() const override;

    FIELDS_AND_BASE(ParticleSystemRenderer, Renderer, mode, lengthScale, velocityScale, mesh)
};

}  // namespace Quillory
