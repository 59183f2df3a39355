#pragma once

#include "battle/effects/EffectCtrl.h"
#include "engine/content/AssetRef.h"
#include "engine/content/FieldList.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/materials/Material.h"

namespace Quillory {

/// Scene objects that show the colour of their camp: blue for the local player's camp, otherwise red.
class SceneItemChangeColor final : public Component {
public:
    std::vector<Ref<MeshRenderer>> needChangeColorMesh;
    /// Materials for the two colours, one for each renderer.
    std::vector<AssetRef<Material>> redMaterial, blueMaterial;
    std::vector<Ref<ParticleSystem>> particleSystems;
    Color redColor{1, 0, 0, 1};
    Color blueColor{0, 0, 1, 1};
    /// Effect that plays when a goal is scored.
    Ref<EffectCtrl> footBallBoom;

    void Paint(bool blue);

    FIELDS(SceneItemChangeColor, needChangeColorMesh, redMaterial, blueMaterial, particleSystems, redColor, blueColor,
           footBallBoom)
};

}  // namespace Quillory
