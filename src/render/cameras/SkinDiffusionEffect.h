#pragma once

#include "engine/render/Camera.h"
#include "engine/render/CommandList.h"

namespace Quillory {

class SkinDiffusionEffect;

/// A second base for a component beside the `SkinDiffusionEffect` that bakes a character's face.
class IHeadAlbedoSource {
public:
    virtual std::shared_ptr<RenderTexture> HeadAlbedo() const = 0;

protected:
    ~IHeadAlbedoSource() = default;
};

/// On a renderer of skin: has its light blurred, and gives its material the result as "_BlurredIrradianceTex".
class SkinDiffusionProxyObject final : public Component {
public:
    AssetRef<Texture> SubSurfaceTex, BumpMap;

    FIELDS(SkinDiffusionProxyObject, SubSurfaceTex, BumpMap)

protected:
    void OnEnable() override { UpdateSSS(); }
    /// Asks again, since the effect may have woken up later than this object.
    void Start() override { UpdateSSS(); }
    void OnDisable() override;
    void OnWillRenderObject() override;

private:
    friend class SkinDiffusionEffect;

    void UpdateSSS();

    const std::shared_ptr<Material> m_kSkinLightTexMaterial =
        std::make_shared<Material>(std::string("Quillory/CharacterSkinLightTex"));
    Ref<Renderer> m_kRenderer;
    Ref<SkinDiffusionEffect> m_kMainEffectSO;
};

/// On the main camera: draws the light on all skin into a texture and blurs it, ahead of the opaque.
class SkinDiffusionEffect final : public Component {
public:
    /// The blur: its first pass blurs across, its second upwards.
    AssetRef<Shader> shader;

    FIELDS(SkinDiffusionEffect, shader)

    void AddSkinRenderer(SkinDiffusionProxyObject& proxy);
    void RemoveSkinRenderer(const SkinDiffusionProxyObject& proxy) { std::erase(skinMeshRendererList, &proxy); }
    /// The blurred light on all skin; none while the effect is switched off.
    const std::shared_ptr<RenderTexture>& BluredSkinLightTex() const { return mBlurred; }

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnPreRender() override { Record(); }

private:
    static constexpr CameraEvent camEvent = CameraEvent::BeforeOpaque;

    void Record();

    Ref<Camera> mainCamera;
    std::shared_ptr<RenderTexture> lightTex, blurTmpTex, mBlurred;
    std::shared_ptr<CommandList> buffer;
    std::shared_ptr<Material> m_Material;
    std::vector<Ref<SkinDiffusionProxyObject>> skinMeshRendererList;
};

}  // namespace Quillory
