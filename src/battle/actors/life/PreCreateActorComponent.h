#pragma once

#include "ecs/world/GameEntity.h"
#include "engine/scene/SceneObject.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// Attached to the entity of an actor that will appear soon, such as an air drop. The server has announced the actor,
/// but hasn't created it yet.
class PreCreateActorComponent final : public IComponent {
public:
    static constexpr const char* preCreatGfx = "Prefab/GFX/Game/GFX_Football_YellowSign";

    /// Whether the player must still be notified that the actor will appear.
    bool isNew = false;
    /// Position at which the actor will appear.
    Vector3 position;
    /// Server time in milliseconds at which the actor will appear.
    int64_t time = 0;
    int32_t gameEntityIndex = 0;
    /// Effect that marks the position at which the actor will appear.
    Ref<SceneObject> PreCreateGfxObj;

    /// `info.posData` must not be null.
    void SetData(const PbProtocol::ActorInfo& info, int64_t createTime);

    void InternalDestroy() override;
};

}  // namespace Quillory
