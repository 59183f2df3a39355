#include "render/cameras/SkinDiffusionEffect.h"

#include "engine/render/Graphics.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

void SkinDiffusionProxyObject::UpdateSSS() {
    if (!m_kMainEffectSO) m_kMainEffectSO = SceneObject::FindObjectOfType<SkinDiffusionEffect>();
    m_kRenderer = GetComponent<Renderer>();
    if (!m_kMainEffectSO || !m_kRenderer) return;
    m_kMainEffectSO->AddSkinRenderer(*this);
    if (Material* own = m_kRenderer->SharedMaterial())
        own->SetTexture("_BlurredIrradianceTex", m_kMainEffectSO->BluredSkinLightTex());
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

void SkinDiffusionEffect::OnEnable() {
    mainCamera = GetComponent<Camera>();
    const bool supported = Graphics::CanRenderTo(GraphicsFormat::R8G8B8A8_UNorm) &&
                           Graphics::CanRenderTo(GraphicsFormat::R16G16B16A16_SFloat);
    if (!supported || !mainCamera || !shader || !shader->Parsed()) return SetEnabled(false);
    for (auto* target : {&lightTex, &blurTmpTex, &mBlurred}) {
        *target = std::make_shared<RenderTexture>(mainCamera->PixelWidth() / 2, mainCamera->PixelHeight() / 2, 16);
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

void SkinDiffusionEffect::Record() {
    if (!buffer) return;
    buffer->Clear();
    for (const auto& target : {blurTmpTex, lightTex}) {
        buffer->SetRenderTarget(target);
        buffer->ClearRenderTarget(Color::Clear());
    }
    std::shared_ptr<RenderTexture> face;
    for (const auto& beside : Object().Components()) {
        if (const auto* baker = dynamic_cast<const IHeadAlbedoSource*>(beside.get())) face = baker->HeadAlbedo();
    }
    for (const auto& proxy : skinMeshRendererList) {
        Renderer* renderer = proxy ? proxy->m_kRenderer.Get() : nullptr;
        if (!renderer) continue;
        const bool isHead = renderer->Object().Name().find("head") != std::string::npos;
        if (face && isHead && renderer->SharedMaterial()) renderer->SharedMaterial()->SetTexture("_BaseMap", face);
        buffer->DrawRenderer(*renderer, proxy->m_kSkinLightTexMaterial);
    }
    buffer->Blit(lightTex, blurTmpTex, m_Material, 0);
    buffer->Blit(blurTmpTex, mBlurred, m_Material, 1);
}

REGISTER_COMPONENT(SkinDiffusionProxyObject)
REGISTER_COMPONENT(SkinDiffusionEffect)

}  // namespace Quillory
