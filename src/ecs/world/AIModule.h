#pragma once

#include "ecs/framework/Module.h"
#include "ecs/framework/WorldList.h"

namespace Quillory {

/// Components and systems of the world that runs the bots' AI. See `GAME_COMPONENTS`.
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

/// A bot's AI. Its index is the same as that of the battle entity it controls.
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
