#pragma once

#include "battle/actors/boards/AtlasMesh.h"
#include "engine/render/materials/Material.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// A billboard that shows an emoji from an atlas with several pages.
class BattleEmojiAtlas final : public Component {
public:
    std::string spriteName;
    /// The emoji's cell in the atlas.
    Vector2 _atlasTiling{1, 1}, _atlasOffset;
    /// One material for each page of the atlas.
    std::vector<AssetRef<Material>> _atlasMaterials;

    FIELDS(BattleEmojiAtlas, spriteName, _atlasTiling, _atlasOffset, _atlasMaterials)

    void Init() { Init(_atlasTiling, _atlasOffset, -1); }
    /// Shows the emoji in the given atlas cell. Keeps the current material if the page doesn't exist.
    void Init(Vector2 tiling, Vector2 offset, int32_t page);
    void Uinit() { mMesh.Restore(); }

private:
    AtlasMesh mMesh;
};

}  // namespace Quillory
