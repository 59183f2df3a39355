#pragma once

#include <map>

#include "core/managers/MonoSingletion.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/render/MeshRenderer.h"

namespace Quillory {

/// Caches data for `CombineSkinTool`, such as merged meshes, which several characters can share.
class GlobalSkinDataCache final : public MonoSingletion<GlobalSkinDataCache> {
public:
    using UVs = std::vector<Vector2>;
    using Names = std::vector<std::string>;

    /// Returns the only instance, and creates it if necessary.
    static GlobalSkinDataCache& Get();

    /// Returns the renderer of a character part. It belongs to a hidden copy of the template at `path`. Null if there
    /// is no such template.
    SkinnedMeshRenderer* GetSkinMeshRenderer(const std::string& path);
    const UVs& GetSkinUV(const std::string& name, const SkinnedMeshRenderer& renderer);
    /// Returns the merged mesh for this key. The first call creates it from `entries`.
    std::shared_ptr<Mesh> GetMergedSkinMesh(const std::string& key, std::span<const CombineInstance> entries);
    /// Returns the UVs stored under this key, or null.
    const UVs* GetMergedSkinUV(const std::string& key) const;
    /// Stores the UVs of a merged mesh. Does nothing if the cache already contains UVs for this key.
    void AddMergedSkinUV(const std::string& key, UVs uvs) { m_kMergedSkinUVCache.try_emplace(key, std::move(uvs)); }
    /// Returns the bone names stored for this type of character, or null.
    const Names* GetPlayerBoneNames(const std::string& playerType) const;
    /// Stores the bone names for a type of character. Does nothing if the cache already contains names for this type.
    void AddPlayerBoneNames(const std::string& playerType, Names names) {
        m_kPlayerBoneNamesCache.try_emplace(playerType, std::move(names));
    }
    /// Returns the colour of a player's head decoration, as defined in the game config. White if the config defines no
    /// colour for this player.
    Color GetColor(int32_t playerIndex);

    /// Removes meshes, parts and colours, but keeps UVs and bone names.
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
    /// Colours of the players, starting with player 1.
    std::vector<Color> m_kColorCache;
};

}  // namespace Quillory
