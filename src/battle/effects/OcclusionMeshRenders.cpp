#include "battle/effects/OcclusionMeshRenders.h"

#include "battle/BattleWorld.h"
#include "battle/effects/QualityLevelManager.h"
#include "battle/match/SceneComponent.h"
#include "engine/base/Runtime.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scenery/MeshCombiner.h"
#include "ui/framework/effects/MaterialExtension.h"

namespace Quillory {

namespace {

struct SeeThroughMaterials {
    /// Transparent copies of materials, by base texture. Each copy keeps its texture alive, so no other texture can get
    /// the same address.
    std::unordered_map<const Texture*, std::shared_ptr<Material>> byTexture;
};

}  // namespace

AssetRef<Material> OcclusionMeshRenderMaterial::GetMaterial(const AssetRef<Material>& source) {
    constexpr float _alpha = 0.3f;
    const Texture* texture = source ? source->GetTexture("_BaseMap") : nullptr;
    if (!texture) return source;
    // Materials with the same texture share a copy, even if they differ in other ways.
    std::shared_ptr<Material>& copy = Runtime::State<SeeThroughMaterials>().byTexture[texture];
    if (copy) return copy;
    copy = std::make_shared<Material>(*source);
    if (QualityLevelManager::UsingSRP()) {
        constexpr float kTransparent = 1;
        copy->SetFloat("_Surface", kTransparent);
        copy->SetColor("_BaseColor", copy->GetColor("_BaseColor").WithAlpha(_alpha));
    } else {
        copy->SetFloat("_Alpha", _alpha);
    }
    MaterialExtension::SetBlendMode(copy.get(), ShaderBlendMode::AlphaBlend);
    copy->SetFloat("_ZWrite", 0);
    return copy;
}

void OcclusionMeshRenderMaterial::ClearWhenChangeScene() {
    Runtime::State<SeeThroughMaterials>() = {};
}

void OcclusionMeshRenders::SetActive(bool isActive) {
    if (meshRenderers.empty() || _isActive == isActive) return;
    _isActive = isActive;
    // The materials of single renderers only have an effect while their meshes aren't combined into a larger one.
    SplitCombinedMeshes();
    for (size_t i = 0; i < meshRenderers.size(); ++i) {
        MeshRenderer* renderer = meshRenderers[i].Get();
        if (!renderer) continue;
        const bool hasOriginalMaterial = i < sharedMaterials.size();
        if (isActive) {
            renderer->SetEnabled(true);
            if (hasOriginalMaterial) renderer->SetSharedMaterial(sharedMaterials[i]);
        } else if (hasOriginalMaterial) {
            // Only show the most detailed version of an object as transparent.
            const bool isLowerDetail = renderer->Object().Name().find("LOD1") != std::string::npos;
            renderer->SetEnabled(!isLowerDetail);
            renderer->SetSharedMaterial(OcclusionMeshRenderMaterial::GetMaterial(sharedMaterials[i]));
        }
    }
}

/// Shows the original meshes if they have been combined into larger ones.
void OcclusionMeshRenders::SplitCombinedMeshes() const {
    const auto* scene = GetSceneComponent<SceneComponent>();
    const MeshCombiner* combiner = scene ? scene->m_kMCSRootComp.Get() : nullptr;
    if (!combiner || combiner->ShowsOriginals()) return;
    for (const auto& renderer : meshRenderers) {
        if (CombinedCell* cell = renderer ? combiner->CellOf(*renderer) : nullptr) cell->SetCombined(false);
    }
}

void OcclusionMeshRenders::SetOcclusionPortal(bool isOpen) {
    for (const auto& portal : occlusionPortal) {
        if (portal) portal->open = isOpen;
    }
}

void OcclusionMeshRenders::RefreshsharedMaterials() {
    sharedMaterials.clear();
    for (const auto& renderer : meshRenderers)
        sharedMaterials.emplace_back(renderer ? renderer->SharedMaterial() : nullptr);
}

void OcclusionMeshRenders::InitForCulling() {
    lodGroups.clear();
    for (const auto& renderer : meshRenderers) {
        if (auto* group = renderer ? renderer->Object().GetComponentInParent<LODGroup>() : nullptr)
            lodGroups.emplace_back(group);
    }
}

void OcclusionMeshRenders::SetRenderMode(ShadowCastingMode mode) {
    for (const auto& renderer : meshRenderers) {
        if (renderer) renderer->shadowCastingMode = mode;
    }
    for (const auto& group : lodGroups) {
        if (group) group->SetEnabled(mode == ShadowCastingMode::On);
    }
}

REGISTER_COMPONENT(OcclusionMeshRenders)

}  // namespace Quillory
