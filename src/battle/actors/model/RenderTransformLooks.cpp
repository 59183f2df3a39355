#include "battle/BattleWorld.h"
#include "battle/GameLayers.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "engine/render/MeshRenderer.h"

namespace Quillory {

void RenderTransformComponent::updateActorRenderList() {
    if (!actorModel) return;
    if (auto* own = actorModel->GetComponent<MeshRenderer>()) {
        actorRendererList = {own};
        return;
    }
    const auto skinned = actorModel->GetComponentsInChildren<SkinnedMeshRenderer>(true);
    actorRendererList.assign(skinned.begin(), skinned.end());
}

const std::vector<AssetRef<Material>>& RenderTransformComponent::GetCharacterMaterial() {
    if (!characterMaterialList.empty()) return characterMaterialList;
    updateActorRenderList();
    for (const auto& renderer : actorRendererList) {
        if (!renderer) continue;
        characterMaterialList.push_back(renderer->materials.empty() ? nullptr : renderer->materials[0]);
        mMaterialOwners.push_back(renderer);
        mAllowsFresnel = true;
    }
    return characterMaterialList;
}

void RenderTransformComponent::ChangeMaterial(const AssetRef<Material>& material, bool enable) {
    if (!actorModel) return;
    const size_t count = GetCharacterMaterial().size();
    if (enable && actorRendererList.size() != count) {
        return Debug::LogWarning("RenderList {0} mismatch MaterialList {1}!!!", rendererList.size(), count);
    }
    for (size_t i = 0; i < count; ++i) {
        if (mMaterialOwners[i]) mMaterialOwners[i]->SetSharedMaterial(enable ? material : characterMaterialList[i]);
    }
}

void RenderTransformComponent::ChangeBaseColor(const Color& color) {
    if (!actorModel) return;
    mAllowsFresnel = true;
    if (actorRendererList.size() != characterMaterialList.size()) return;
    for (const auto& renderer : actorRendererList) {
        if (renderer) renderer->properties.SetColor("_BaseColor", color);
    }
}

void RenderTransformComponent::SetMaterialRenderingMode(RenderingMode mode, float alpha) {
    if (!actorModel || std::exchange(kRenderingMode, mode) == mode) return;
    for (const auto& material : GetCharacterMaterial()) FadeMaterial(material.Get(), mode, alpha);
}

void RenderTransformComponent::RevertAlpha() {
    for (const auto& material : GetCharacterMaterial()) FadeMaterial(material.Get(), RenderingMode::Opaque, 1);
}

void RenderTransformComponent::EnableFresnelEffect(bool enable, const Color&) {
    if (!actorModel) return;
    if (actorRendererList.empty()) {
        const auto all = actorModel->GetComponentsInChildren<Renderer>(true);
        actorRendererList.assign(all.begin(), all.end());
    }
    if (actorRendererList.empty()) return;
    mAllowsFresnel = true;
    if (enable) return;
    for (const auto& renderer : actorRendererList) {
        if (renderer) renderer->SetEnabled(true);
    }
    SetFresnelProperties(Color::Black(), 0);
}

void RenderTransformComponent::SetFresnelProperty(const Color& color, float, float intensity) {
    if (actorModel && mAllowsFresnel) SetFresnelProperties(color, intensity);
}

void RenderTransformComponent::SetFresnelProperties(const Color& color, float intensity) {
    for (const auto& renderer : actorRendererList) {
        if (!renderer) continue;
        renderer->properties.SetColor("_FresnalColor", color);
        renderer->properties.SetFloat("_FresnalIntensity", intensity);
    }
}

void RenderTransformComponent::SetOutline(uint64_t playerIndex, bool isEnemy) {
    const GameEntity* player = LocalPlayer();
    const auto& layers = BattleLayers();
    if (isEnemy) SetRendererLayers(layers._player_outline_enemy_layer);
    else if (!player || player->Index() != playerIndex) SetRendererLayers(layers._player_outline_friend_layer);
    else SetRendererLayers(std::nullopt);
}

void RenderTransformComponent::SetOutlinePVE(uint64_t, bool isEnemy, bool isMassAnimator) {
    const auto& layers = BattleLayers();
    if (!isEnemy) SetRendererLayers(std::nullopt);
    else SetRendererLayers(isMassAnimator ? layers._player_outline_enemy_layer : layers._player_outline_friend_layer);
}

// If `layer` is empty, the renderers are put on the layer of the actor's body.
void RenderTransformComponent::SetRendererLayers(std::optional<int> layer) {
    if (!actorModel) return;
    for (const auto& [object, own] : std::exchange(mOriginal.layers, {})) {
        if (object) object->SetLayer(own);
    }
    updateActorRenderList();
    for (const auto& renderer : actorRendererList)
        mOriginal.layers.emplace_back(&renderer->Object(), renderer->Object().Layer());
    for (const auto& renderer : actorRendererList) renderer->Object().SetLayer(layer.value_or(actorModel->Layer()));
}

void RenderTransformComponent::SetRenderMode(ShadowCastingMode mode) {
    const bool isFirst = mOriginal.shadows.empty();
    for (const auto& renderer : rendererList) {
        if (!renderer) continue;
        if (isFirst) mOriginal.shadows.emplace_back(renderer, renderer->shadowCastingMode);
        renderer->shadowCastingMode = mode;
    }
}

void RenderTransformComponent::RestoreLooks() {
    if (!characterMaterialList.empty()) ChangeMaterial(nullptr, false);
    for (const auto& material : characterMaterialList) RestoreShader(material.Get());
    SetMaterialRenderingMode(RenderingMode::Opaque, 1);
    if (std::exchange(isFadeState, false)) RevertAlpha();
    for (const auto* renderers : {&actorRendererList, &mMaterialOwners}) {
        for (const auto& renderer : *renderers) {
            if (!renderer) continue;
            renderer->SetEnabled(true);
            renderer->properties.Clear();
        }
    }
    for (const auto& renderer : std::exchange(switchedRenderers, {})) {
        if (renderer) renderer->SetEnabled(true);
    }
    for (const auto& [object, own] : mOriginal.layers) {
        if (object) object->SetLayer(own);
    }
    for (const auto& [renderer, own] : mOriginal.shadows) {
        if (renderer) renderer->shadowCastingMode = own;
    }
}

}  // namespace Quillory
