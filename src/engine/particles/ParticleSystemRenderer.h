#pragma once

#include "engine/content/EnumNames.h"
#include "engine/particles/Particle.h"
#include "engine/render/Mesh.h"
#include "engine/render/Renderer.h"

namespace Quillory {

/// `Stretched` lies along the velocity, `Horizontal` flat on the ground.
enum class ParticleRenderMode { Billboard, Stretched, Horizontal, Mesh };
ENUM_NAMES(ParticleRenderMode, "billboard", "stretched", "horizontal", "mesh")

/// Shows the particles of the system on its object.
class ParticleSystemRenderer final : public Renderer {
public:
    ParticleRenderMode mode = ParticleRenderMode::Billboard;
    /// A stretched particle is as long as `size.y * lengthScale + speed * velocityScale`.
    float lengthScale = 2;
    float velocityScale = 0;
    AssetRef<Mesh> mesh;

    /// Appends the particles as they are seen now, oldest first.
    void AppendDrawn(std::vector<DrawnParticle>& drawn) const;
    Bounds WorldBounds() const override;

    FIELDS_AND_BASE(ParticleSystemRenderer, Renderer, mode, lengthScale, velocityScale, mesh)
};

}  // namespace Quillory
