#pragma once

#include <span>

#include "battle/crowd/AIBoidsAgent.h"

namespace Quillory {

/// Calculates the steering of flocks. Reads all agents, but writes only the impulse of the agent being processed.
struct BoidsJob {
    float SeperationWeight = 0.3f, AlignmentWeight = 0, CohesionWeight = 0.05f, AvoidanceWeight = 0.5f;
    /// Whether agents that stand still are also pushed aside.
    bool PushStanding = false;
    /// Whether agents keep moving if other agents block all directions. If true, an agent then moves straight towards
    /// its destination until it touches another agent. If false, it stops.
    bool TightFormation = true;
    float DeltaTime = 0;
    std::span<const AIBoidsAgentJobData> Agents;
    /// Output: how each agent steers. Must contain zeros at the start, because agents that neither move nor are pushed
    /// are skipped.
    std::span<Vector2> Impulses;

    void operator()(size_t i) const;

private:
    Vector2 Alignment(const AIBoidsAgentJobData& agent) const;
    Vector2 Cohesion(const AIBoidsAgentJobData& agent) const;
    /// Returns how the neighbours of the agent push it away.
    Vector2 Separation(const AIBoidsAgentJobData& agent) const;
    Vector2 Avoid(const AIBoidsAgentJobData& agent) const;
};

}  // namespace Quillory
