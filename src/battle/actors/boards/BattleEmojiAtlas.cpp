#include "battle/actors/boards/BattleEmojiAtlas.h"

#include "battle/actors/boards/BloodValueManager.h"
#include "engine/render/Renderer.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

void BattleEmojiAtlas::Init(Vector2 tiling, Vector2 offset, int32_t page) {
    constexpr float kShared = BloodValueManager::DEFAULT_BLOODVALUE_INDEX;
    if (!mMesh.CacheUV(*this)) return;
    auto* renderer = GetComponent<Renderer>();
    if (renderer && static_cast<size_t>(page) < _atlasMaterials.size()) {
        renderer->SetSharedMaterial(_atlasMaterials[page]);
    }
    mMesh.Map(tiling, offset, {kShared, kShared});
}

REGISTER_COMPONENT(BattleEmojiAtlas)

}  // namespace Quillory
