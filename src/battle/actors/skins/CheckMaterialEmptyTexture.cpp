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
        const auto& fine = SkinnedMeshRenderer_lod0_MaterialSource;
        Material* source = fine ? fine->SharedMaterial() : nullptr;
        if (!smr_lod1 || !source) return;
        bool hasAny = false;
        if (Material* coarse = smr_lod1->SharedMaterial()) {
            for (const PropertyId map : kMaps) {
                if (!coarse->GetTexture(map) && source->GetTexture(map)) coarse->Set(map, *source->Find(map));
                hasAny |= coarse->GetTexture(map) != nullptr;
            }
        }
        if (!hasAny) smr_lod1->SetSharedMaterial(fine->materials.front());
    }
};

}  // namespace

REGISTER_COMPONENT(CheckMaterialEmptyTexture)

}  // namespace Quillory
