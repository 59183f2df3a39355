#pragma once

#include "engine/render/LODGroup.h"
#include "engine/render/MeshRenderer.h"
#include "render/quality/IDynamicCullingContainer.h"

namespace Quillory {

/// Creates transparent copies of materials, one for each base texture.
struct OcclusionMeshRenderMaterial {
    /// Returns the transparent copy of a material, or the material itself if it has no "_BaseMap".
    static AssetRef<Material> GetMaterial(const AssetRef<Material>& source);
    static void ClearWhenChangeScene();
};

/// A wall, roof or other part of the scenery that becomes transparent while it is between the camera and the local
/// player.
class OcclusionMeshRenders final : public IDynamicCullingContainer {
public:
    std::vector<Ref<MeshRenderer>> meshRenderers;
    /// The original material of each element of `meshRenderers`. If this list is shorter, the remaining renderers never
    /// become transparent.
    std::vector<AssetRef<Material>> sharedMaterials;
    std::vector<Ref<OcclusionPortal>> occlusionPortal;

    FIELDS(OcclusionMeshRenders, meshRenderers, sharedMaterials, occlusionPortal)

    /// Makes the renderers opaque if `isActive` is set, otherwise transparent. Renderers with "LOD1" in their names are
    /// hidden instead of transparent.
    void SetActive(bool isActive);
    void SetOcclusionPortal(bool isOpen);
    void RefreshsharedMaterials();

    void InitForCulling() override;
    void SetRenderMode(ShadowCastingMode mode) override;

private:
    void SplitCombinedMeshes() const;

    std::vector<Ref<LODGroup>> lodGroups;
    bool _isActive = true;
};

}  // namespace Quillory
