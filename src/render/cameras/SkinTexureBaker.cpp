#include "render/cameras/SkinTexureBaker.h"

#include "engine/base/Each.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

void SkinTexureBaker::OnEnable() {
    mainCamera = GetComponent<Camera>();
    const auto shader = mainCamera && _MainTex ? Shader::Find("Quillory/CharacterSkinFeatureHead") : nullptr;
    if (!shader) return;
    m_kSkinFeatureBakeMat = std::make_shared<Material>(shader);
    UpdateBakeMaterial();
    mAlbedo = std::make_shared<RenderTexture>(_MainTex->Width(), _MainTex->Height());
    m_kSkinFeatureBakeHeadCmd = std::make_shared<CommandList>("Bake Skin Feature_Head");
    m_kSkinFeatureBakeHeadCmd->Blit(_MainTex, mAlbedo, m_kSkinFeatureBakeMat, 0);
    mainCamera->AddCommandList(CameraEvent::BeforeOpaque, m_kSkinFeatureBakeHeadCmd);
}

void SkinTexureBaker::OnDisable() {
    if (mainCamera) mainCamera->RemoveCommandList(CameraEvent::BeforeOpaque, m_kSkinFeatureBakeHeadCmd.get());
    m_kSkinFeatureBakeHeadCmd = nullptr;
    m_kSkinFeatureBakeMat = nullptr;
    mAlbedo = nullptr;
}

void SkinTexureBaker::UpdateBakeMaterial() {
    if (!m_kSkinFeatureBakeMat) return;
#define BAKE_FIELD(field) m_kSkinFeatureBakeMat->Set(#field, field);
    // Set each of these shader properties to the field of the same name.
    QUILLORY_EACH(BAKE_FIELD, _MainTex, _Mask, _Layer_1_Map, _Layer_2_Map, _BlusherMap, _EyeShadowMap, _EyeLinerMap,
                  _TattooMap, _Color, _ColorOffset, _MaskLayerColor, _Layer1Color, _Layer2Color, _BlusherColor,
                  _EyeShadowColor, _EyeLinerColor, _MaskLayerColorIntensity, _Layer1ColorIntensity,
                  _Layer2ColorIntensity, _BlusherColorIntensity, _EyeShadowColorIntensity)
#undef BAKE_FIELD
}

REGISTER_COMPONENT(SkinTexureBaker)

}  // namespace Quillory
