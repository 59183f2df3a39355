#pragma once

#include "engine/render/MeshRenderer.h"
#include "engine/render/materials/RenderTexture.h"

namespace Quillory {

/// Allows ink to be painted on the mesh of its object, using the second UV set.
class SplatObject final : public Component {
public:
    /// Area of the mesh in the scene's ink texture: scale in x and y, offset in z and w.
    Vector4 splatAtlasScaleAndOffset{1, 1, 0, 0};
    int32_t splatAtlasIndex = 0;

    FIELDS(SplatObject, splatAtlasScaleAndOffset, splatAtlasIndex)

    void Init();
    /// Updates the result of `IsValid`.
    void CheckValid();
    /// Whether ink can be painted on the mesh. It needs a mesh collider, and a shader with "Paint" in its name.
    bool IsValid() const { return validTarget && bHasMeshCollider; }

    MeshRenderer* GetRenderer() const { return paintRenderer.Get(); }
    AssetRef<Mesh> GetMesh() const { return paintRenderer ? paintRenderer->mesh : nullptr; }
    /// Returns the shader properties for unwrapping the mesh into the ink texture.
    const MaterialPropertyBlock& GetPB() const { return splatAtlasSTPropertyBlock; }
    void SetSplatTex(std::shared_ptr<RenderTexture> texture);
    /// Assigns the mesh the same area in the ink texture that it has in the light map.
    void UpdateSplatAtlasFromLightMap();

protected:
    void Awake() override { Init(); }

private:
    Ref<MeshRenderer> paintRenderer;
    AssetRef<Material> normalMat;
    MaterialPropertyBlock splatAtlasSTPropertyBlock;
    bool validTarget = false, bHasMeshCollider = false;
};

}  // namespace Quillory
