#include "battle/match/scenery/SceneItemChangeColor.h"

#include "engine/particles/ParticleSystem.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

void SceneItemChangeColor::Paint(bool blue) {
    const size_t count = std::min({needChangeColorMesh.size(), redMaterial.size(), blueMaterial.size()});
    for (size_t i = 0; i < count; ++i) {
        if (auto* renderer = needChangeColorMesh[i].Get())
            renderer->SetSharedMaterial((blue ? blueMaterial : redMaterial)[i]);
    }
    for (const auto& particles : particleSystems) {
        if (particles) particles->main.startColor = blue ? blueColor : redColor;
    }
}

REGISTER_COMPONENT(SceneItemChangeColor)

}  // namespace Quillory
