#pragma once

#include <optional>

#include "battle/movement/MassAgentData.h"
#include "engine/content/FieldList.h"
#include "engine/navigation/CrowdGraph.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// On the logic model of a monster of the crowd: where and how it walks. The follow jobs move it.
class MassAgent final : public Component {
public:
    Vector3 Destination;
    /// Metres a second, and the parts of a turn made in a second.
    float Speed = 1, TurnSpeed = 10;
    float Radius = 0.5f, Height = 0.5f;
    float StopDistance = 0.2f;
    Vector3 Velocity;
    bool Avoid = true;
    /// The damage of a touch, and the seconds between two.
    float damage = 0, damageInterval = 0;
    float lastDamageTime = 0;
    CrowdLocation Location;

    FIELDS(MassAgent, Speed, TurnSpeed, Radius, Height, StopDistance, Avoid, damage, damageInterval)

    /// Begins anew for each monster that gets the pooled model.
    void OnInit(float speed);

    const Vector3& Position() const;
    bool IsStopped() const { return Distance(Position(), Destination) < StopDistance + 0.01f; }
    bool IsPaused() const { return _Paused; }
    void Stop();
    void Resume() { _Paused = false; }
    bool SetDestination(const Vector3& point);
    MassAgentData GetData(const Vector3& playerPos) const;

private:
    bool _Paused = false;
    std::optional<float> mTemplateStopDistance;
};

}  // namespace Quillory
