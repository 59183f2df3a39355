#include "render/paint/SplatParticlePainter.h"

#include "engine/scene/ComponentClass.h"
#include "render/effects/EffectRandom.h"
#include "render/paint/SplatDataPool.h"

namespace Quillory {

void SplatParticlePainter::SetPaintData(int32_t channel, float scale) {
    brush.splatChannel = channel;
    brush.splatScale = scale;
}

// Paints a splat wherever a particle has hit the other object.
void SplatParticlePainter::OnParticleCollision(SceneObject& other) {
    need(GetComponent<ParticleSystem>(), "particles of a painter").GetCollisionEvents(other, currentColEvents);
    RandomSequence& random = EffectRandom();
    for (const ParticleCollisionEvent& hit : currentColEvents) {
        // Without a known position, there is nowhere to paint. `intersection` is then (0, 0, 0).
        const bool hasPosition = hit.intersection != Vector3();
        if (!hasPosition) continue;

        brush.splatIndex = random.Range(0, brush.TileCount());
        const float rotation = random.Range(-brush.splatRandomRotation, brush.splatRandomRotation);
        const Vector3 scale =
            Vector3::One() * (random.Range(brush.splatRandomScaleMin, brush.splatRandomScaleMax) * brush.splatScale);
        SplatDataPool::Instance().AddCommand(hit.intersection, hit.normal, brush, scale, rotation);
        // Remember the splat, so that `OnRemoveEffect` can remove it.
        splatCmdList.push_back({brush.splatIndex, scale, rotation, hit.intersection, hit.normal});
    }
}

void SplatParticlePainter::OnRemoveEffect() {
    for (const SplatData& splat : splatCmdList) {
        brush.splatIndex = splat.splatIndex;
        SplatDataPool::Instance().AddClearCommand(splat.center, splat.normal, brush, splat.splatScale,
                                                  splat.splatRotation);
    }
    splatCmdList.clear();
}

REGISTER_COMPONENT(SplatParticlePainter)

}  // namespace Quillory
