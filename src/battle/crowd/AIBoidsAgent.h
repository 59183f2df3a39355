#pragma once

#include <cstdint>

#include "engine/content/FieldList.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace Quillory {

class GameEntity;

/// Copy of an agent's data for `BoidsJob`. The 2D vectors contain the x and z coordinates of world space.
struct AIBoidsAgentJobData {
    int32_t Index = 0;
    Vector2 Position;
    float MaxForce = 1, MaxSpeed = 0.1f, Radius = 0.5f;
    /// Agents with the same `SeperationGroup` keep their distance from each other.
    int32_t SeperationGroup = 0;
    Vector2 Velocity, Destination;
    bool Pushable = true, Paused = true;
    /// Agents with the same `FlockingGroup` stay together.
    int32_t FlockingGroup = 0;

    /// Distance within which the agent keeps away from others, in metres.
    float Separation() const { return Radius * 2.3f; }
    /// Distance within which other members of the flock influence the agent, in metres.
    float Cohesion() const { return Radius * 10; }
    float ForceDivSpeed() const { return MaxSpeed > 0 ? MaxForce / MaxSpeed : 0; }

    bool CanAvoid(const AIBoidsAgentJobData& other) const { return other.Index != Index; }
    bool CanFlock(const AIBoidsAgentJobData& other) const {
        return CanAvoid(other) && other.FlockingGroup == FlockingGroup;
    }
    bool CanSeperate(const AIBoidsAgentJobData& other) const {
        return CanAvoid(other) && other.SeperationGroup == SeperationGroup;
    }
    bool CanMove() const { return !Paused; }
};

/// Moves a monster as part of a flock. Attached to the invisible model that the monster's `TransformComponent`
/// controls. The 2D vectors contain the x and z coordinates of world space.
class AIBoidsAgent final : public Component {
public:
    float StopingDistance = 0.5f;
    float MaxForce = 1, MaxSpeed = 0.1f;
    float Radius = 0.5f;
    int32_t SeperationGroup = 0;
    float TurnSpeed = 10;
    bool Pushable = true;
    Vector2 Velocity;

    FIELDS(AIBoidsAgent, StopingDistance, MaxForce, MaxSpeed, Radius, SeperationGroup, TurnSpeed, Pushable)

    Vector2 Position() const;
    Vector2 Destination() const { return _Destination; }
    /// Returns a copy of the agent's data for `BoidsJob`. `index` identifies the agent within the job.
    AIBoidsAgentJobData GetData(int32_t index) const;

    void SetSpeedForce(float speed, float force);
    void SetRadius(float radius) { Radius = radius; }
    bool CanDistinguish(const AIBoidsAgent& other) const { return &other != this && Pushable; }
    /// If two agents overlap, both are moved apart. Returns this agent's share of that movement, from 0 to 1.
    float GetDistinguishWeigth(const AIBoidsAgent&) const { return 0.5f; }
    /// Returns whether the other agent is within 135 degrees of this agent's direction of movement.
    bool IsInFront(const AIBoidsAgent& other) const;

    bool CanMove() const { return !_Paused; }
    void Stop();
    void Resume() { _Paused = false; }
    /// Sets the destination to the point on the navigation mesh that is nearest to `point`. Returns false if there is
    /// none within 2 m.
    bool SetDestination(const Vector3& point);
    /// Moves the agent along the navigation mesh. Ignores offsets of 20 cm or more.
    void OffsetPosition(Vector2 offset);
    /// Accelerates the agent, which belongs to `entity`. Limits its speed, and stops it if it is very slow. Does
    /// nothing after a frame that took longer than 0.15 s.
    void ApplyImpulse(const GameEntity& entity, Vector2 impulse);

private:
    Vector2 _Destination;
    bool _Paused = true;
    int32_t _FlockingGroup = 0;
};

}  // namespace Quillory
