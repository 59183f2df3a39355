#pragma once

#include "ecs/world/GameEntity.h"
#include "engine/scene/SceneObject.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// On the entity of an actor who is announced and not there yet.
class PreCreateActorComponent final : public IComponent {
public:
    static constexpr const char* preCreatGfx = "Prefab/GFX/Game/GFX_Football_YellowSign";

    /// Asks the next fixed step to tell of the actor.
    bool isNew = false;
    /// Where the actor will appear, and when, by the server's clock.
    Vector3 position;
    int64_t time = 0;
    int32_t gameEntityIndex = 0;
    /// The effect that marks the place of the appearance.
    Ref<SceneObject> PreCreateGfxObj;

    /// Takes over a record that has a position.
    void SetData(const PbProtocol::ActorInfo& info, int64_t createTime);

    void InternalDestroy() override;
};

}  // namespace Quillory
