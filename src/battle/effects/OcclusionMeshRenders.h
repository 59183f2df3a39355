#pragma once

#include "engine/render/LODGroup.h"
#include "engine/render/MeshRenderer.h"
#include "render/quality/IDynamicCullingContainer.h"

namespace Quillory {

/// The see-through copies of materials, one for each base texture.
struct OcclusionMeshRenderMaterial {
    /// The see-through copy of a material. One without a "_BaseMap" comes back as it is.
    static AssetRef<Material> GetMaterial(const AssetRef<Material>& source);
    static void ClearWhenChangeScene();
};

/// A wall or roof that turns see-through while it stands between the camera and the local player.
class OcclusionMeshRenders final : public IDynamicCullingContainer {
public:
    std::vector<Ref<MeshRenderer>> meshRenderers;
    /// The own material of each renderer; one without an entry never turns see-through.
    std::vector<AssetRef<Material>> sharedMaterials;
    std::vector<Ref<OcclusionPortal>> occlusionPortal;

    FIELDS(OcclusionMeshRenders, meshRenderers, sharedMaterials, occlusionPortal)

    /// Shows the renderers as usual. False is see-through, and hides those that have "LOD1" in their names.
    void SetActive(bool isActive);
    void SetOcclusionPortal(bool isOpen);
    void RefreshsharedMaterials();

    void InitForCulling() override;
    void SetRenderMode(ShadowCastingMode mode) override;

private:
    void OpenCells() const;

    std::vector<Ref<LODGroup>> lodGroups;
    bool _isActive = true;
};

}  // namespace Quillory
