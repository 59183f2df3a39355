#pragma once

#include <optional>

#include "battle/movement/MassAgentData.h"
#include "engine/content/FieldList.h"
#include "engine/navigation/CrowdGraph.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// Destination and movement settings of a monster in the crowd. Attached to the invisible model that the monster's
/// `TransformComponent` controls. `FollowJobs` moves this model.
class MassAgent final : public Component {
public:
    Vector3 Destination;
    /// `Speed` is in metres per second, `TurnSpeed` is an interpolation factor per second.
    float Speed = 1, TurnSpeed = 10;
    float Radius = 0.5f, Height = 0.5f;
    float StopDistance = 0.2f;
    Vector3 Velocity;
    bool Avoid = true;
    /// The monster hurts the player on contact, at most once every `damageInterval` seconds. `damage` isn't used: the
    /// amount depends on the monster's attack power.
    float damage = 0, damageInterval = 0;
    float lastDamageTime = 0;
    CrowdLocation Location;

    FIELDS(MassAgent, Speed, TurnSpeed, Radius, Height, StopDistance, Avoid, damage, damageInterval)

    /// Resets the agent for the next monster that uses this pooled model.
    void OnInit(float speed);

    const Vector3& Position() const;
    bool IsStopped() const { return Distance(Position(), Destination) < StopDistance + 0.01f; }
    bool IsPaused() const { return _Paused; }
    void Stop();
    void Resume() { _Paused = false; }
    bool SetDestination(const Vector3& point);
    /// Returns a copy of the agent's settings, which jobs can read on other threads.
    MassAgentData GetData(const Vector3& playerPos) const;

private:
    bool _Paused = false;
    std::optional<float> mTemplateStopDistance;
};

}  // namespace Quillory
