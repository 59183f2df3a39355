#pragma once

#include "engine/particles/ParticleSystem.h"
#include "render/paint/Brush.h"

namespace Quillory {

/// Attached to a particle system that shoots ink. Paints a splat wherever one of its particles hits something, and
/// removes the splats when the effect ends.
class SplatParticlePainter final : public Component, public ParticleListener {
public:
    struct SplatData {
        int32_t splatIndex;
        Vector3 splatScale;
        float splatRotation;
        Vector3 center, normal;
    };

    Brush brush;

    FIELDS(SplatParticlePainter, brush)

    void SetPaintData(int32_t channel, float scale);
    /// Removes all splats that this painter has painted.
    void OnRemoveEffect();

    void OnParticleCollision(SceneObject& other) override;

private:
    std::vector<ParticleCollisionEvent> currentColEvents;
    /// All splats that were painted since the effect started.
    std::vector<SplatData> splatCmdList;
};

}  // namespace Quillory
