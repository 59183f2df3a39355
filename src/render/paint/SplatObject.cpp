#include "render/paint/SplatObject.h"

#include "engine/physics/Collider.h"
#include "engine/scene/ComponentClass.h"
#include "render/paint/SplatDataPool.h"

namespace Quillory {

void SplatObject::Init() {
    if (auto* renderer = GetComponent<MeshRenderer>(); renderer && renderer->Enabled()) {
        SplatDataPool::Instance().AddRenderer(*renderer, *this);
        normalMat = renderer->GetMaterial();
        // Set the mesh's area in the ink texture. The shaders call it `m_LightmapST`, although this isn't the light
        // map. The mesh's own material needs it to show the ink, and the property block is used to unwrap the mesh.
        if (normalMat) normalMat->SetVector("m_LightmapST", splatAtlasScaleAndOffset);
        splatAtlasSTPropertyBlock.SetVector("m_LightmapST", splatAtlasScaleAndOffset);
    }
    CheckValid();  // Updates the result of `IsValid`.
}

void SplatObject::CheckValid() {
    paintRenderer = GetComponent<MeshRenderer>();
    validTarget = paintRenderer && normalMat && normalMat->ShaderName().find("Paint") != std::string::npos;
    bHasMeshCollider = validTarget && GetComponent<MeshCollider>();
}

void SplatObject::SetSplatTex(std::shared_ptr<RenderTexture> texture) {
    if (validTarget && paintRenderer) normalMat->SetTexture("_SplatTex", std::move(texture));
}

void SplatObject::UpdateSplatAtlasFromLightMap() {
    Init();
    if (!paintRenderer) return;
    splatAtlasScaleAndOffset = paintRenderer->lightmapScaleOffset;
    // Index of the light map. A scene has only one.
    splatAtlasIndex = 0;
}

REGISTER_COMPONENT(SplatObject)

}  // namespace Quillory
