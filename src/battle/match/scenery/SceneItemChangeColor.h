#pragma once

#include "battle/effects/EffectCtrl.h"
#include "engine/content/AssetRef.h"
#include "engine/content/FieldList.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/materials/Material.h"

namespace Quillory {

/// The things of a scene that show the colour of their camp: blue for the player's own, else red.
class SceneItemChangeColor final : public Component {
public:
    std::vector<Ref<MeshRenderer>> needChangeColorMesh;
    /// The materials of either colour, one for each renderer.
    std::vector<AssetRef<Material>> redMaterial, blueMaterial;
    std::vector<Ref<ParticleSystem>> particleSystems;
    Color redColor{1, 0, 0, 1};
    Color blueColor{0, 0, 1, 1};
    /// The effect that plays at a goal.
    Ref<EffectCtrl> footBallBoom;

    void Paint(bool blue);

    FIELDS(SceneItemChangeColor, needChangeColorMesh, redMaterial, blueMaterial, particleSystems, redColor, blueColor,
           footBallBoom)
};

}  // namespace Quillory
