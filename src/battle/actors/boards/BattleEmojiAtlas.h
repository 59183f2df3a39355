#pragma once

#include "battle/actors/boards/AtlasMesh.h"
#include "engine/render/materials/Material.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// A board in the scene that shows one emoji of an atlas with several pages.
class BattleEmojiAtlas final : public Component {
public:
    std::string spriteName;
    /// The cell of the emoji in its atlas.
    Vector2 _atlasTiling{1, 1}, _atlasOffset;
    /// The materials of the atlas, one a page.
    std::vector<AssetRef<Material>> _atlasMaterials;

    FIELDS(BattleEmojiAtlas, spriteName, _atlasTiling, _atlasOffset, _atlasMaterials)

    void Init() { Init(_atlasTiling, _atlasOffset, -1); }
    /// Shows the emoji in this cell. With a page that is not there, the material stays.
    void Init(Vector2 tiling, Vector2 offset, int32_t page);
    void Uinit() { mMesh.Restore(); }

private:
    AtlasMesh mMesh;
};

}  // namespace Quillory
