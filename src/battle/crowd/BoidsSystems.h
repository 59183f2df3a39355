#pragma once

#include <vector>

#include "battle/crowd/BoidsJob.h"
#include "ecs/framework/Systems.h"
#include "ecs/world/GameEntity.h"

namespace Quillory {

// Alternative ways to move monsters. No battle uses them; to try one, call its `FixedExecute` in each fixed step.

/// Steers flocks, pushes overlapping agents apart, and stops agents that have arrived.
class AIBoidsJobSystem final : public ISystem, public IFixedExecuteSystem {
public:
    /// Calculates how the agents steer. Change its weights and flags to tune the flocks.
    BoidsJob job;
    /// Whether to move the agents. If false, the system only stops those that have arrived.
    bool ChangeTransform = true;

    void FixedExecute() override;

private:
    /// Moves the agent away from all agents that overlap with it.
    void PushOut(const GameEntity& entity) const;

    std::vector<const GameEntity*> entities;
    std::vector<AIBoidsAgentJobData> mAgents;
    std::vector<Vector2> mImpulses;
};

/// Sends each agent of a flock to the nearest player character.
class AIBoidsFollowSystem final : public ISystem, public IFixedExecuteSystem {
public:
    void FixedExecute() override;
};

/// Sends each agent of a flock straight to the end of its path.
class AIDirectPathSystem final : public ISystem, public IFixedExecuteSystem {
public:
    void FixedExecute() override;
};

/// Sends each monster of the crowd straight to the nearest player character.
class AIAgentsTargetSystem final : public ISystem, public IFixedExecuteSystem {
public:
    void FixedExecute() override;
};

}  // namespace Quillory
