#include "engine/render/MeshRenderer.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

namespace {

/// Copies missing textures of a model's low-detail material from the high-detail one, whenever the model's visibility
/// changes.
class CheckMaterialEmptyTexture final : public Component {
public:
    Ref<SkinnedMeshRenderer> smr_lod1, SkinnedMeshRenderer_lod0_MaterialSource;

    FIELDS(CheckMaterialEmptyTexture, smr_lod1, SkinnedMeshRenderer_lod0_MaterialSource)

protected:
    void OnBecameVisible() override { CheckMaterial_Lod1(); }
    void OnBecameInvisible() override { CheckMaterial_Lod1(); }
    void OnPreCull() override { CheckMaterial_Lod1(); }

private:
    void CheckMaterial_Lod1() const {
        static const PropertyId kMaps[] = {"_BaseMap", "_MaskMap", "_MatCapMap"};
        const auto& highDetail = SkinnedMeshRenderer_lod0_MaterialSource;
        const Material* source = highDetail ? highDetail->SharedMaterial() : nullptr;
        if (!smr_lod1 || !source) return;

        bool hasTexture = false;
        if (Material* material = smr_lod1->SharedMaterial()) {
            for (const PropertyId map : kMaps) {
                if (!material->GetTexture(map) && source->GetTexture(map)) material->Set(map, *source->Find(map));
                if (material->GetTexture(map)) hasTexture = true;
            }
        }
        // If there was nothing to copy, or no material to copy it to, use the high-detail material instead.
        if (!hasTexture) smr_lod1->SetSharedMaterial(highDetail->materials.front());
    }
};

}  // namespace

REGISTER_COMPONENT(CheckMaterialEmptyTexture)

}  // namespace Quillory
