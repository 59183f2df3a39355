#pragma once

#include "render/cameras/SkinDiffusionEffect.h"

namespace Quillory {

/// Attached to a camera. Before each frame, paints the layers of a face onto its skin. The fields are the properties of
/// the shader "Quillory/CharacterSkinFeatureHead".
class SkinTexureBaker final : public Component, public IHeadAlbedoSource {
public:
    AssetRef<Texture> _MainTex, _Mask, _Layer_1_Map, _Layer_2_Map, _BlusherMap, _EyeShadowMap, _EyeLinerMap, _TattooMap;
    Color _Color = Color::White(), _ColorOffset = Color::Clear();
    Color _MaskLayerColor, _Layer1Color, _Layer2Color, _BlusherColor, _EyeShadowColor, _EyeLinerColor;
    float _MaskLayerColorIntensity = 0, _Layer1ColorIntensity = 0, _Layer2ColorIntensity = 0;
    float _BlusherColorIntensity = 0, _EyeShadowColorIntensity = 0;

    FIELDS(SkinTexureBaker, _MainTex, _Mask, _Layer_1_Map, _Layer_2_Map, _BlusherMap, _EyeShadowMap, _EyeLinerMap,
           _TattooMap, _Color, _ColorOffset, _MaskLayerColor, _Layer1Color, _Layer2Color, _BlusherColor,
           _EyeShadowColor, _EyeLinerColor, _MaskLayerColorIntensity, _Layer1ColorIntensity, _Layer2ColorIntensity,
           _BlusherColorIntensity, _EyeShadowColorIntensity)

    /// The painted skin. Null while the baker is disabled, or if there is no camera or skin texture.
    std::shared_ptr<RenderTexture> HeadAlbedo() const override { return mAlbedo; }

protected:
    void OnEnable() override;
    void OnPreRender() override { UpdateBakeMaterial(); }
    void OnDisable() override;

private:
    void UpdateBakeMaterial();

    Ref<Camera> mainCamera;
    std::shared_ptr<RenderTexture> mAlbedo;
    std::shared_ptr<CommandList> m_kSkinFeatureBakeHeadCmd;
    std::shared_ptr<Material> m_kSkinFeatureBakeMat;
};

}  // namespace Quillory
