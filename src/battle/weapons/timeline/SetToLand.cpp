#include "battle/BattleWorld.h"
#include "battle/movement/TransformComponent.h"
#include "engine/timeline/TimelineBehaviour.h"

namespace Quillory {

namespace {

/// Resets the local player's model to the origin of its parent whenever an animation has moved it up or down.
class SetToLand final : public TimelineBehaviour {
    void PrepareFrame(float) override {
        const GameEntity* player = LocalPlayer();
        const auto* transform = player ? player->transformComponent() : nullptr;
        Transform* root = transform ? transform->GetRoot() : nullptr;
        if (root && root->LocalPosition().y != 0) root->SetLocalPosition({});
    }
};

struct SetToLandAsset {
    std::unique_ptr<TimelineBehaviour> CreatePlayable(PlayableDirector&) { return std::make_unique<SetToLand>(); }
};

}  // namespace

REGISTER_TIMELINE_CLIP(SetToLandAsset)

}  // namespace Quillory
