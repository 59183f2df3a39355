#pragma once

#include <span>

#include "battle/crowd/AIBoidsAgent.h"

namespace Quillory {

/// The steering of a flock: every agent looks at all others, and only its own impulse is written.
struct BoidsJob {
    float SeperationWeight = 0.3f, AlignmentWeight = 0, CohesionWeight = 0.05f, AvoidanceWeight = 0.5f;
    /// Whether those who stand make way too.
    bool PushStanding = false;
    /// Whether one who is hemmed in goes on, as long as he touches nobody.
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
