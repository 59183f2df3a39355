#pragma once

#include "ecs/framework/Module.h"
#include "ecs/framework/WorldList.h"

namespace Quillory {

/// The components and systems of the world in which the bots think; see `GAME_COMPONENTS`.
#define AI_COMPONENTS(X)                        \
    X(AIContextComponent, aiContextComponent)   \
    X(AILogicComponent, aiLogicComponent)       \
    X(AIWayPointComponent, aiWayPointComponent) \
    X(AISwitchComponent, aiSwtichComponent)
#define AI_SYSTEMS(X) X(AIBuildSystem) X(AIRunSystem)

AI_COMPONENTS(COMPONENT_FORWARD)
AI_SYSTEMS(SYSTEM_FORWARD)

enum class AIComponents { Quillory_ECS_IdComponent, AI_COMPONENTS(COMPONENT_MEMBER) };

#define AI_COMPONENT_INDEX(Class, accessor) \
    template <>                             \
    struct ComponentIndex<Class>            \
        : std::integral_constant<int, static_cast<int>(AIComponents::Quillory_ECS_GameCore_##Class)> {};
AI_COMPONENTS(AI_COMPONENT_INDEX)
#undef AI_COMPONENT_INDEX

/// The mind of a bot; it has the index of the battle entity that it drives.
class AIEntity final : public Entity {
public:
    AI_COMPONENTS(COMPONENT_ACCESSOR)
};

struct AIConfig : Config {
    AIConfig();
};

using AIContext = Context<AIEntity>;

class AIModule final : public Module<AIEntity, AIContext, AIConfig> {};

}  // namespace Quillory
