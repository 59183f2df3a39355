#include "render/cameras/SkinDiffusionEffect.h"

#include "engine/render/Graphics.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

namespace {

/// Passes of the blur shader.
constexpr int kHorizontalPass = 0, kVerticalPass = 1;

}  // namespace

void SkinDiffusionProxyObject::UpdateSSS() {
    if (!m_kMainEffectSO) m_kMainEffectSO = SceneObject::FindObjectOfType<SkinDiffusionEffect>();
    m_kRenderer = GetComponent<Renderer>();
    if (!m_kMainEffectSO || !m_kRenderer) return;
    m_kMainEffectSO->AddSkinRenderer(*this);

    // The renderer's own material shows the blurred light.
    if (Material* own = m_kRenderer->SharedMaterial())
        own->SetTexture("_BlurredIrradianceTex", m_kMainEffectSO->BluredSkinLightTex());

    // With this material, the effect draws the light before it is blurred.
    if (!SubSurfaceTex || !BumpMap) return;
    m_kSkinLightTexMaterial->SetTexture("_SubSurfaceTex", SubSurfaceTex);
    m_kSkinLightTexMaterial->SetTexture("_BumpMap", BumpMap);
}

void SkinDiffusionProxyObject::OnWillRenderObject() {
    if (m_kMainEffectSO) UpdateSSS();
}

void SkinDiffusionProxyObject::OnDisable() {
    if (m_kMainEffectSO) m_kMainEffectSO->RemoveSkinRenderer(*this);
}

void SkinDiffusionEffect::AddSkinRenderer(SkinDiffusionProxyObject& proxy) {
    if (std::ranges::count(skinMeshRendererList, Ref(&proxy)) == 0) skinMeshRendererList.emplace_back(&proxy);
}

// Creates everything that the effect needs for drawing. If the device can't show the effect, disables it again.
void SkinDiffusionEffect::OnEnable() {
    mainCamera = GetComponent<Camera>();
    // The textures below use the first format, which is the default. Devices without the second one, which is used for
    // HDR, don't get this effect either.
    const bool supported = Graphics::CanRenderTo(GraphicsFormat::R8G8B8A8_UNorm) &&
                           Graphics::CanRenderTo(GraphicsFormat::R16G16B16A16_SFloat);
    if (!supported || !mainCamera || !shader || !shader->Parsed()) return SetEnabled(false);

    const int width = mainCamera->PixelWidth() / 2, height = mainCamera->PixelHeight() / 2;
    constexpr int kDepthBits = 16;
    for (auto* target : {&lightTex, &blurTmpTex, &mBlurred}) {
        *target = std::make_shared<RenderTexture>(width, height, kDepthBits);
        (*target)->wrap = TextureWrap::Clamp;
    }

    m_Material = std::make_shared<Material>(shader);
    buffer = std::make_shared<CommandList>("Skin Diffusion Render");
    mainCamera->AddCommandList(camEvent, buffer);
    Record();
}

void SkinDiffusionEffect::OnDisable() {
    if (mainCamera) mainCamera->RemoveCommandList(camEvent, buffer.get());
    lightTex = blurTmpTex = mBlurred = nullptr;
    m_Material = nullptr;
    buffer = nullptr;
}

std::shared_ptr<RenderTexture> SkinDiffusionEffect::FindBakedFace() const {
    std::shared_ptr<RenderTexture> face;
    for (const auto& component : Object().Components()) {
        if (const auto* baker = dynamic_cast<const IHeadAlbedoSource*>(component.get())) face = baker->HeadAlbedo();
    }
    return face;
}

void SkinDiffusionEffect::Record() {
    if (!buffer) return;
    buffer->Clear();
    for (const auto& target : {blurTmpTex, lightTex}) {
        buffer->SetRenderTarget(target);
        buffer->ClearRenderTarget(Color::Clear());
    }

    // Draw the light on all skin into `lightTex`, which is still the render target.
    // Another component on this object may have created a texture for the character's face.
    const std::shared_ptr<RenderTexture> face = FindBakedFace();
    for (const auto& proxy : skinMeshRendererList) {
        Renderer* renderer = proxy ? proxy->m_kRenderer.Get() : nullptr;
        if (!renderer) continue;
        // The baked texture only covers the head. Other skin, such as the hands, keeps its own texture.
        const bool isHead = renderer->Object().Name().find("head") != std::string::npos;
        if (face && isHead && renderer->SharedMaterial()) renderer->SharedMaterial()->SetTexture("_BaseMap", face);
        buffer->DrawRenderer(*renderer, proxy->m_kSkinLightTexMaterial);
    }

    buffer->Blit(lightTex, blurTmpTex, m_Material, kHorizontalPass);
    buffer->Blit(blurTmpTex, mBlurred, m_Material, kVerticalPass);
}

REGISTER_COMPONENT(SkinDiffusionProxyObject)
REGISTER_COMPONENT(SkinDiffusionEffect)

}  // namespace Quillory
