#pragma once

#include <cstdint>

#include "engine/content/FieldList.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace Quillory {

class GameEntity;

/// What the steering of a flock knows of one agent. Its vectors are the world's x and z.
struct AIBoidsAgentJobData {
    int32_t Index = 0;
    Vector2 Position;
    float MaxForce = 1, MaxSpeed = 0.1f, Radius = 0.5f;
    /// The group whose agents keep apart.
    int32_t SeperationGroup = 0;
    Vector2 Velocity, Destination;
    bool Pushable = true, Paused = true;
    /// The group whose agents go together.
    int32_t FlockingGroup = 0;

    /// How far the agent looks for whom to keep apart from, and for whom to go with.
    float Separation() const { return Radius * 2.3f; }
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

/// On the logic model of a monster that moves in a flock. Its vectors are the world's x and z.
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
    AIBoidsAgentJobData GetData(int32_t index) const;

    void SetSpeedForce(float speed, float force);
    void SetRadius(float radius) { Radius = radius; }
    bool CanDistinguish(const AIBoidsAgent& other) const { return &other != this && Pushable; }
    /// The agent's share of an overlap.
    float GetDistinguishWeigth(const AIBoidsAgent&) const { return 0.5f; }
    /// Whether the other lies within 135 degrees of the agent's heading.
    bool IsInFront(const AIBoidsAgent& other) const;

    bool CanMove() const { return !_Paused; }
    void Stop();
    void Resume() { _Paused = false; }
    /// Sends the agent to the mesh near that point; false without one.
    bool SetDestination(const Vector3& point);
    /// Moves the agent, only by a short way and on the mesh.
    void OffsetPosition(Vector2 offset);
    void ApplyImpulse(const GameEntity& entity, Vector2 impulse);

private:
    Vector2 _Destination;
    bool _Paused = true;
    int32_t _FlockingGroup = 0;
};

}  // namespace Quillory
