#pragma once

#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameEntity.h"

namespace Quillory {

struct Event;

/// Sets the speed of the bots' navigation agents. Also stores each bot's nearest enemy on its blackboard, five times a
/// second.
class AIAgentSystem final : public CommonSystem<GameEntity>, public IExecuteSystem {
public:
    AIAgentSystem();

    void Execute() override;

    /// Sets the speed of a bot's navigation agent. If `pause` is true, stops the agent and clears its path.
    static void SetAISpeed(const GameEntity& entity, bool pause);
    /// Returns the nearest actor of another camp, dead or alive. Null if there is none.
    static GameEntity* GetNearestEnemy(const GameEntity& entity);
    /// Pauses or resumes all bots. Currently unused, because `AIAgentPauseLogicSystem` does this.
    void OnFightGamePause(const Event& event);

private:
    float fWaitTime = 0;
};

}  // namespace Quillory
