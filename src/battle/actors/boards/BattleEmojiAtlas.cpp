#include "battle/actors/boards/BattleEmojiAtlas.h"

#include "battle/actors/boards/BloodValueManager.h"
#include "engine/render/Renderer.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

void BattleEmojiAtlas::Init(Vector2 tiling, Vector2 offset, int32_t page) {
    if (!mMesh.CacheUV(*this)) return;

    auto* renderer = GetComponent<Renderer>();
    if (renderer && static_cast<size_t>(page) < _atlasMaterials.size()) {
        renderer->SetSharedMaterial(_atlasMaterials[page]);
    }

    // The shader for bars and icons above actors can cut off a picture and make it transparent. It reads both values
    // from arrays, at the indices that are stored in the mesh. At this index, the picture is always complete and
    // opaque.
    constexpr float kFullAndOpaque = BloodValueManager::DEFAULT_BLOODVALUE_INDEX;
    mMesh.Map(tiling, offset, {kFullAndOpaque, kFullAndOpaque});
}

REGISTER_COMPONENT(BattleEmojiAtlas)

}  // namespace Quillory
