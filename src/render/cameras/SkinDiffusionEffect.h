#pragma once

#include "engine/render/Camera.h"
#include "engine/render/CommandList.h"

namespace Quillory {

class SkinDiffusionEffect;

/// Bakes the texture of a character's face. Implemented by a component on the object of the `SkinDiffusionEffect`.
class IHeadAlbedoSource {
public:
    virtual std::shared_ptr<RenderTexture> HeadAlbedo() const = 0;

protected:
    ~IHeadAlbedoSource() = default;
};

/// Attached to a renderer that shows skin. Lets the `SkinDiffusionEffect` blur the light on the skin, and passes the
/// result to the renderer's material as "_BlurredIrradianceTex".
class SkinDiffusionProxyObject final : public Component {
public:
    AssetRef<Texture> SubSurfaceTex, BumpMap;

    FIELDS(SkinDiffusionProxyObject, SubSurfaceTex, BumpMap)

protected:
    void OnEnable() override { UpdateSSS(); }
    /// Registers the renderer with the effect again, because the effect may have been enabled after this component.
    void Start() override { UpdateSSS(); }
    void OnDisable() override;
    void OnWillRenderObject() override;

private:
    friend class SkinDiffusionEffect;

    /// Registers the renderer with the effect, and sets the textures of both materials. (SSS: subsurface scattering.)
    void UpdateSSS();

    /// The material with which the effect draws the light on the skin.
    const std::shared_ptr<Material> m_kSkinLightTexMaterial =
        std::make_shared<Material>(std::string("Quillory/CharacterSkinLightTex"));
    Ref<Renderer> m_kRenderer;
    Ref<SkinDiffusionEffect> m_kMainEffectSO;
};

/// Attached to the main camera. Before opaque objects are drawn, renders the light on all skin into a texture and blurs
/// it.
class SkinDiffusionEffect final : public Component {
public:
    /// Blur shader. The first pass blurs horizontally, the second vertically.
    AssetRef<Shader> shader;

    FIELDS(SkinDiffusionEffect, shader)

    void AddSkinRenderer(SkinDiffusionProxyObject& proxy);
    void RemoveSkinRenderer(const SkinDiffusionProxyObject& proxy) { std::erase(skinMeshRendererList, &proxy); }
    /// Texture with the blurred light on all skin. Null while this component is disabled.
    const std::shared_ptr<RenderTexture>& BluredSkinLightTex() const { return mBlurred; }

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnPreRender() override { Record(); }

private:
    static constexpr CameraEvent camEvent = CameraEvent::BeforeOpaque;

    /// Returns the face texture from the `IHeadAlbedoSource` on this object. Null if there is none.
    std::shared_ptr<RenderTexture> FindBakedFace() const;
    /// Records the commands that draw and blur the light on the skin. The camera runs them in this frame.
    void Record();

    Ref<Camera> mainCamera;
    std::shared_ptr<RenderTexture> lightTex, blurTmpTex, mBlurred;
    std::shared_ptr<CommandList> buffer;
    std::shared_ptr<Material> m_Material;
    std::vector<Ref<SkinDiffusionProxyObject>> skinMeshRendererList;
};

}  // namespace Quillory
