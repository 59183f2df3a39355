#pragma once

#include "ecs/world/GameEntity.h"
#include "engine/scene/SceneObject.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// Attached to an entity whose actor the server has announced, but not created yet.
class PreCreateActorComponent final : public IComponent {
public:
    static constexpr const char* preCreatGfx = "Prefab/GFX/Game/GFX_Football_YellowSign";

    /// Whether the next fixed step has to show the announcement.
    bool isNew = false;
    /// Where the actor will appear.
    Vector3 position;
    /// Server time in milliseconds at which the actor will appear.
    int64_t time = 0;
    int32_t gameEntityIndex = 0;
    /// The effect that marks the position.
    Ref<SceneObject> PreCreateGfxObj;

    /// `info` must have a position.
    void SetData(const PbProtocol::ActorInfo& info, int64_t createTime);

    void InternalDestroy() override;
};

}  // namespace Quillory
