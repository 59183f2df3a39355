#include "battle/crowd/BoidsJob.h"

#include "engine/navigation/FreeDirectionFinder.h"

namespace Quillory {

namespace {

/// Returns the force that steers the agent in this direction, at its maximum speed.
Vector2 SteerTowards(const AIBoidsAgentJobData& agent, Vector2 direction) {
    return (direction * agent.MaxSpeed - agent.Velocity) * agent.ForceDivSpeed();
}

Vector2 Seek(const AIBoidsAgentJobData& agent, Vector2 target) {
    const Vector2 toTarget = target - agent.Position;
    return toTarget.SquaredLength() > 0 ? SteerTowards(agent, toTarget / toTarget.Length()) : Vector2();
}

bool FlocksWith(const AIBoidsAgentJobData& agent, const AIBoidsAgentJobData& other) {
    return agent.CanFlock(other) && Distance(agent.Position, other.Position) < agent.Cohesion();
}

Vector3 HorizontalToVector3(Vector2 horizontal) {
    return {horizontal.x, 0, horizontal.y};
}

}  // namespace

void BoidsJob::operator()(size_t i) const {
    const AIBoidsAgentJobData& agent = Agents[i];
    if (agent.CanMove()) {
        Impulses[i] = Seek(agent, agent.Destination) + Alignment(agent) * AlignmentWeight +
                      Cohesion(agent) * CohesionWeight + Separation(agent) * SeperationWeight +
                      Avoid(agent) * AvoidanceWeight;
    } else if (agent.Pushable && PushStanding) {
        Impulses[i] = Separation(agent) * SeperationWeight;
    }
}

Vector2 BoidsJob::Alignment(const AIBoidsAgentJobData& agent) const {
    Vector2 sum;
    float count = 0;
    for (const AIBoidsAgentJobData& other : Agents) {
        if (other.Velocity.SquaredLength() == 0 || !FlocksWith(agent, other)) continue;
        sum += other.Velocity.Normalized();
        ++count;
    }
    return count > 0 ? SteerTowards(agent, sum / count) : Vector2();
}

Vector2 BoidsJob::Cohesion(const AIBoidsAgentJobData& agent) const {
    Vector2 sum;
    float count = 0;
    for (const AIBoidsAgentJobData& other : Agents) {
        if (!FlocksWith(agent, other)) continue;
        sum += other.Position;
        ++count;
    }
    return count > 0 ? Seek(agent, sum / count) : Vector2();
}

Vector2 BoidsJob::Separation(const AIBoidsAgentJobData& agent) const {
    // The distance that the agent keeps from others, measured between their centres.
    const float wantedDistance = agent.Separation();
    Vector2 sum;
    float count = 0;
    for (const AIBoidsAgentJobData& other : Agents) {
        const Vector2 away = agent.Position - other.Position;
        const float distance = away.Length(), touching = agent.Radius + other.Radius;
        if (!agent.CanSeperate(other) || distance <= 0 || distance >= wantedDistance) continue;
        // The other agent pushes this one away: fully if they touch, and less the farther apart they are. A much larger
        // agent already touches this one at the wanted distance, so it always pushes fully. Don't normalize `away`:
        // that would change how flocks move.
        const float gap = wantedDistance - touching;
        const float strength = gap > 0 ? 1 - (distance - touching) / gap : 1;
        sum += away * strength;
        ++count;
    }
    // Use the average, so that the agent isn't pushed harder if it has more neighbours.
    return count > 0 ? sum * (agent.MaxForce / count) : Vector2();
}

/// Steers the agent in the free direction that is closest to the direction of its destination.
Vector2 BoidsJob::Avoid(const AIBoidsAgentJobData& agent) const {
    // An agent only turns gradually: directions within 135 degrees (in radians) of straight backwards are blocked.
    constexpr float kMaxDistance = 6, kBlockedAngle = 2.3561945f;
    const Vector2 toTarget = agent.Destination - agent.Position, desired = toTarget.Normalized();
    if (desired.SquaredLength() == 0) return {};
    FreeDirectionFinder finder(HorizontalToVector3(agent.Position), HorizontalToVector3(desired), agent.Radius,
                               std::min(toTarget.Length(), kMaxDistance));

    const Vector2 next = agent.Position + desired * (agent.Velocity.Length() * DeltaTime);
    bool isTouching = false;
    for (const AIBoidsAgentJobData& other : Agents) {
        if (!agent.CanAvoid(other)) continue;
        finder.AddNeighbour(HorizontalToVector3(other.Position), other.Radius);
        isTouching |= Distance(next, other.Position) < agent.Radius + other.Radius;
    }
    finder.BlockCone(HorizontalToVector3(-agent.Velocity), kBlockedAngle);

    // If all directions are blocked, the agent stops. In a tight formation, it only stops before it touches another
    // agent.
    const bool canSqueezeThrough = TightFormation && !isTouching;
    const Vector3 fallback = canSqueezeThrough ? HorizontalToVector3(desired) : Vector3();
    const Vector3 free = finder.FreeDirection().value_or(fallback);
    return SteerTowards(agent, {free.x, free.z});
}

}  // namespace Quillory
