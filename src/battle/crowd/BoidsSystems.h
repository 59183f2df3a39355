#pragma once

#include <vector>

#include "battle/crowd/BoidsJob.h"
#include "ecs/framework/Systems.h"
#include "ecs/world/GameEntity.h"

namespace Quillory {

// Other ways to move monsters. No battle runs them: who wants one calls it in each fixed step.

/// Steers the flocks, pushes overlapping agents apart and stops those who have arrived.
class AIBoidsJobSystem final : public ISystem, public IFixedExecuteSystem {
public:
    /// The steering. Its weights and switches may be changed.
    BoidsJob job;
    /// Whether the system moves the agents; else it only stops those who have arrived.
    bool ChangeTransform = true;

    void FixedExecute() override;

private:
    void PushOut(const GameEntity& entity) const;

    std::vector<const GameEntity*> entities;
    std::vector<AIBoidsAgentJobData> mAgents;
    std::vector<Vector2> mImpulses;
};

/// Sends each agent of a flock to the nearest role.
class AIBoidsFollowSystem final : public ISystem, public IFixedExecuteSystem {
public:
    void FixedExecute() override;
};

/// Sends each agent of a flock to the end of its path.
class AIDirectPathSystem final : public ISystem, public IFixedExecuteSystem {
public:
    void FixedExecute() override;
};

/// Sends each monster of the crowd straight to the nearest role.
class AIAgentsTargetSystem final : public ISystem, public IFixedExecuteSystem {
public:
    void FixedExecute() override;
};

}  // namespace Quillory
