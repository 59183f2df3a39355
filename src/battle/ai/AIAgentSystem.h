#pragma once

#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameEntity.h"

namespace Quillory {

struct Event;

/// Gives the bots' agents the speed of their actors, and tells each bot his nearest enemy.
class AIAgentSystem final : public CommonSystem<GameEntity>, public IExecuteSystem {
public:
    AIAgentSystem();

    void Execute() override;

    /// Sets the speed of a bot's agent. In a pause he also drops his path.
    static void SetAISpeed(const GameEntity& entity, bool pause);
    /// The nearest actor of another camp, dead or alive.
    static GameEntity* GetNearestEnemy(const GameEntity& entity);
    /// Pauses all bots, or lets them go on; for whoever wants to subscribe it.
    void OnFightGamePause(const Event& event);

private:
    float fWaitTime = 0;
};

}  // namespace Quillory
