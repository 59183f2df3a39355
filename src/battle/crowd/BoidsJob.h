#pragma once

#include <span>

#include "battle/crowd/AIBoidsAgent.h"

namespace Quillory {

/// Calculates the steering of flocks. Each agent reads all others, but only writes its own impulse.
struct BoidsJob {
    float SeperationWeight = 0.3f, AlignmentWeight = 0, CohesionWeight = 0.05f, AvoidanceWeight = 0.5f;
    /// Whether standing agents are pushed aside, too.
    bool PushStanding = false;
    /// Whether an agent that can't get past others keeps going until it touches one.
    bool TightFormation = true;
    float DeltaTime = 0;
    std::span<const AIBoidsAgentJobData> Agents;
    std::span<Vector2> Impulses;

    void operator()(size_t i) const;

private:
    Vector2 Alignment(const AIBoidsAgentJobData& agent) const;
    Vector2 Cohesion(const AIBoidsAgentJobData& agent) const;
    Vector2 Separation(const AIBoidsAgentJobData& agent) const;
    Vector2 Avoid(const AIBoidsAgentJobData& agent) const;
};

}  // namespace Quillory
