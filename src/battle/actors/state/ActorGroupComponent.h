#pragma once

#include <map>

#include "ecs/world/GameComponents.h"

namespace Quillory {

struct SceneActorData {
    int32_t index = 0;
    /// ID of the actor's row in the table AIInfos.
    int64_t globalId = 0;
};

/// Lists the characters and monsters in the battle by index. Doesn't contain items or summoned actors. Attached to the
/// scene entity.
class ActorGroupComponent final : public IComponent {
public:
    std::map<int32_t, SceneActorData> actors;

    /// Registers an actor. Does nothing if the index is already registered.
    void UpdateGroupData(int32_t index, int32_t id) { actors.try_emplace(index, SceneActorData{index, id}); }
    void RemveActorInfo(int32_t index) { actors.erase(index); }
};

}  // namespace Quillory
