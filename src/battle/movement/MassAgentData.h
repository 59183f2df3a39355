#pragma once

#include "engine/math/Vector.h"

namespace Quillory {

/// A crowd agent's data, copied for the jobs that move the crowd.
struct MassAgentData {
    Vector3 Destination;
    float Speed = 0, TurnSpeed = 0, Radius = 0, Height = 0, StopDistance = 0;
    bool Avoid = false;
    /// How fast the agent reaches the velocity that it wants: in each step, the difference shrinks by this value times
    /// the duration of the step in seconds.
    float Acceleration = 0;
    float damage = 0, damageInterval = 0, lastDamageTime = 0;
    bool enableSphere2CylinderCheck = false;
    /// Whether the agent walks over an edge, or has fallen down. It must then not be moved back to the edge.
    bool disableNavMeshMap = false;

    bool IsStopped(const Vector3& position) const { return Distance(position, Destination) < StopDistance; }
};

}  // namespace Quillory
