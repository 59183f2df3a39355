#pragma once

#include <map>

#include "ecs/world/GameComponents.h"

namespace Quillory {

struct SceneActorData {
    int32_t index = 0;
    /// The actor's agent id.
    int64_t globalId = 0;
};

/// All actors of the battle by their index; on the scene entity.
class ActorGroupComponent final : public IComponent {
public:
    std::map<int32_t, SceneActorData> actors;

    /// The first registration of an index stays.
    void UpdateGroupData(int32_t index, int32_t id) { actors.try_emplace(index, SceneActorData{index, id}); }
    void RemveActorInfo(int32_t index) { actors.erase(index); }
};

}  // namespace Quillory
