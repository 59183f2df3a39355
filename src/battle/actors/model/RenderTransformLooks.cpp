#include "battle/BattleWorld.h"
#include "battle/GameLayers.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "engine/render/MeshRenderer.h"

namespace Quillory {

namespace {

/// Argument for `SetRendererLayers`.
constexpr std::nullopt_t kNoOutline = std::nullopt;

}  // namespace

void RenderTransformComponent::updateActorRenderList() {
    if (!actorModel) return;
    // A simple body consists of a single mesh. The body of a character has skinned meshes below it.
    if (auto* own = actorModel->GetComponent<MeshRenderer>()) {
        actorRendererList = {own};
        return;
    }
    const auto skinned = actorModel->GetComponentsInChildren<SkinnedMeshRenderer>(true);
    actorRendererList.assign(skinned.begin(), skinned.end());
}

const std::vector<AssetRef<Material>>& RenderTransformComponent::GetCharacterMaterial() {
    if (!characterMaterialList.empty()) return characterMaterialList;

    // The first call stores the materials.
    updateActorRenderList();
    for (const auto& renderer : actorRendererList) {
        if (!renderer) continue;
        // Also store a missing material, so that the indices of both lists match.
        characterMaterialList.push_back(renderer->materials.empty() ? nullptr : renderer->materials[0]);
        mMaterialOwners.push_back(renderer);
    }
    // From now on, `SetFresnelProperty` has an effect.
    if (!characterMaterialList.empty()) mAllowsFresnel = true;
    return characterMaterialList;
}

void RenderTransformComponent::ChangeMaterial(const AssetRef<Material>& material, bool enable) {
    if (!actorModel) return;
    const size_t count = GetCharacterMaterial().size();
    // `SetActive` or `EnableFresnelEffect` may have changed the list of renderers since the materials were stored.
    // By design, the warning contains the size of `rendererList` instead.
    if (enable && actorRendererList.size() != count) {
        return Debug::LogWarning("RenderList {0} mismatch MaterialList {1}!!!", rendererList.size(), count);
    }
    for (size_t i = 0; i < count; ++i) {
        // `mMaterialOwners[i]` is the renderer that originally had this material.
        const AssetRef<Material>& original = characterMaterialList[i];
        if (mMaterialOwners[i]) mMaterialOwners[i]->SetSharedMaterial(enable ? material : original);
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
    if (!actorModel || kRenderingMode == mode) return;
    kRenderingMode = mode;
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
    // The effect only becomes visible with `SetFresnelProperty`.
    mAllowsFresnel = true;
    if (enable) return;

    // Remove the effect. This also shows renderers that were disabled for another reason.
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
    const bool isLocalPlayer = player && player->Index() == playerIndex;
    if (isEnemy) SetRendererLayers(layers._player_outline_enemy_layer);
    else if (isLocalPlayer) SetRendererLayers(kNoOutline);
    else SetRendererLayers(layers._player_outline_friend_layer);
}

void RenderTransformComponent::SetOutlinePVE(uint64_t, bool isEnemy, bool isMassAnimator) {
    const auto& layers = BattleLayers();
    // Monsters outside the crowd, such as elites, use the outline that teammates have in other modes.
    if (!isEnemy) SetRendererLayers(kNoOutline);
    else SetRendererLayers(isMassAnimator ? layers._player_outline_enemy_layer : layers._player_outline_friend_layer);
}

void RenderTransformComponent::SetRendererLayers(std::optional<int> layer) {
    if (!actorModel) return;

    // First undo the last call, so that the original layers are stored below.
    for (const auto& [object, originalLayer] : std::exchange(mOriginal.layers, {})) {
        if (object) object->SetLayer(originalLayer);
    }

    // Store all layers before changing any, because several renderers may be on the same object.
    updateActorRenderList();
    for (const auto& renderer : actorRendererList)
        mOriginal.layers.emplace_back(&renderer->Object(), renderer->Object().Layer());
    for (const auto& renderer : actorRendererList) renderer->Object().SetLayer(layer.value_or(actorModel->Layer()));
}

void RenderTransformComponent::SetRenderMode(ShadowCastingMode mode) {
    // Only the first call finds the original modes.
    const bool isFirst = mOriginal.shadows.empty();
    for (const auto& renderer : rendererList) {
        if (!renderer) continue;
        if (isFirst) mOriginal.shadows.emplace_back(renderer, renderer->shadowCastingMode);
        renderer->shadowCastingMode = mode;
    }
}

void RenderTransformComponent::RestoreLooks() {
    RestoreMaterials();

    // Show all renderers, and remove the changes that only affect a single renderer.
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

    // Undo `SetRendererLayers` and `SetRenderMode`.
    for (const auto& [object, originalLayer] : mOriginal.layers) {
        if (object) object->SetLayer(originalLayer);
    }
    for (const auto& [renderer, originalMode] : mOriginal.shadows) {
        if (renderer) renderer->shadowCastingMode = originalMode;
    }
}

void RenderTransformComponent::RestoreMaterials() {
    // Restore the original materials first, and then undo the changes to these materials.
    if (!characterMaterialList.empty()) ChangeMaterial(nullptr, /*enable=*/false);
    for (const auto& material : characterMaterialList) RestoreShader(material.Get());
    SetMaterialRenderingMode(RenderingMode::Opaque, /*alpha=*/1);
    if (isFadeState) {
        isFadeState = false;
        RevertAlpha();
    }
}

}  // namespace Quillory
