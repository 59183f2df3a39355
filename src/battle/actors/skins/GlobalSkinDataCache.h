#pragma once

#include <map>

#include "core/managers/MonoSingletion.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/render/MeshRenderer.h"

namespace Quillory {

/// What all characters that are combined from parts share.
class GlobalSkinDataCache final : public MonoSingletion<GlobalSkinDataCache> {
public:
    using UVs = std::vector<Vector2>;
    using Names = std::vector<std::string>;

    /// The cache, made when it is first needed.
    static GlobalSkinDataCache& Get();

    /// The renderer of a hidden copy of the part's template; none when there is no such template.
    SkinnedMeshRenderer* GetSkinMeshRenderer(const std::string& path);
    const UVs& GetSkinUV(const std::string& name, const SkinnedMeshRenderer& renderer);
    /// The merged mesh of that key, made of the first entries that come with it.
    std::shared_ptr<Mesh> GetMergedSkinMesh(const std::string& key, std::span<const CombineInstance> entries);
    /// The getters give none for what was not added; of two adds the first holds.
    const UVs* GetMergedSkinUV(const std::string& key) const;
    void AddMergedSkinUV(const std::string& key, UVs uvs) { m_kMergedSkinUVCache.try_emplace(key, std::move(uvs)); }
    const Names* GetPlayerBoneNames(const std::string& playerType) const;
    void AddPlayerBoneNames(const std::string& playerType, Names names) {
        m_kPlayerBoneNamesCache.try_emplace(playerType, std::move(names));
    }
    /// The colour of the head's decoration, by the game config; white where it names none.
    Color GetColor(int32_t playerIndex);

    /// Drops meshes and parts; UVs and bone names stay.
    void Clear();

protected:
    void Awake() override;

private:
    struct Part {
        std::shared_ptr<ObjectTemplate> asset;
        Ref<SceneObject> object;
        Ref<SkinnedMeshRenderer> renderer;
    };

    std::map<std::string, Part> m_kSkinMeshCache;
    std::map<std::string, std::shared_ptr<Mesh>> m_kMergedSkinCache;
    std::map<std::string, UVs> m_kSkinUVCache, m_kMergedSkinUVCache;
    std::map<std::string, Names> m_kPlayerBoneNamesCache;
    /// The colours of the players, from player 1 on.
    std::vector<Color> m_kColorCache;
};

}  // namespace Quillory
