#include "battle/actors/skins/GlobalSkinDataCache.h"

#include "assets/AssetServices.h"
#include "battle/actors/skins/SkinTexts.h"

namespace Quillory {

GlobalSkinDataCache& GlobalSkinDataCache::Get() {
    if (!Instance()) CreateSingleton();
    return *Instance();
}

void GlobalSkinDataCache::Awake() {
    MonoSingletion::Awake();
    if (Instance() == this) Runtime::State<AssetServices>().clearSkins = Bind<&GlobalSkinDataCache::Clear>(this);
}

/// Returns the renderer of a character part, such as a hat. The first call for each path creates a hidden copy of the
/// part. `CombineSkinTool` merges the meshes of several such copies into a character.
SkinnedMeshRenderer* GlobalSkinDataCache::GetSkinMeshRenderer(const std::string& path) {
    const auto cached = m_kSkinMeshCache.find(path);
    if (cached != m_kSkinMeshCache.end()) return cached->second.renderer.Get();

    auto asset = AssetPaths::Load<ObjectTemplate>(path);
    if (!asset) return nullptr;
    // Keep the whole copy of the skin, not just its renderer. `CombineSkinTool` still needs the names of the skin's
    // bones, to find the character's bones with the same names.
    const Ref<SceneObject> object = &asset->Instantiate(&GetTransform());
    SkinnedMeshRenderer* renderer = nullptr;
    if (object) {
        renderer = object->GetComponentInChildren<SkinnedMeshRenderer>();
        if (!renderer) Debug::LogError("Skin Model has No SkinnedMeshRenderer!!! Model：{0}", object->Name());
    } else {
        // One of the copy's own components has destroyed it.
        Debug::LogError("Skin Path is Wrong!!! Path：{0}", path);
    }

    // Also cache a failure, so that its error is only logged once.
    m_kSkinMeshCache[path] = {std::move(asset), object, renderer};
    if (renderer) renderer->SetEnabled(false);
    if (object) object->SetActive(false);
    return renderer;
}

const GlobalSkinDataCache::UVs& GlobalSkinDataCache::GetSkinUV(const std::string& name,
                                                               const SkinnedMeshRenderer& renderer) {
    const auto [entry, isNew] = m_kSkinUVCache.try_emplace(name);
    if (isNew && renderer.mesh) {
        entry->second = renderer.mesh->Data().uv[0];
        entry->second.resize(renderer.mesh->VertexCount());
    }
    return entry->second;
}

std::shared_ptr<Mesh> GlobalSkinDataCache::GetMergedSkinMesh(const std::string& key,
                                                             std::span<const CombineInstance> entries) {
    std::shared_ptr<Mesh>& mesh = m_kMergedSkinCache[key];
    if (!mesh) mesh = std::make_shared<Mesh>(Mesh::Combine(entries));
    return mesh;
}

const GlobalSkinDataCache::UVs* GlobalSkinDataCache::GetMergedSkinUV(const std::string& key) const {
    return m_kMergedSkinUVCache.contains(key) ? &m_kMergedSkinUVCache.at(key) : nullptr;
}

const GlobalSkinDataCache::Names* GlobalSkinDataCache::GetPlayerBoneNames(const std::string& playerType) const {
    return m_kPlayerBoneNamesCache.contains(playerType) ? &m_kPlayerBoneNamesCache.at(playerType) : nullptr;
}

Color GlobalSkinDataCache::GetColor(int32_t playerIndex) {
    if (m_kColorCache.empty()) m_kColorCache = SkinTexts::ParseColors(SkinTexts::Config("head_decoration_skin_color"));
    return playerIndex >= 1 && playerIndex <= std::ssize(m_kColorCache) ? m_kColorCache[playerIndex - 1]
                                                                        : Color::White();
}

void GlobalSkinDataCache::Clear() {
    for (const auto& [path, part] : std::exchange(m_kSkinMeshCache, {})) {
        if (part.object) part.object->DestroyImmediate();
    }
    m_kMergedSkinCache.clear();
    m_kColorCache.clear();
}

}  // namespace Quillory
