#pragma once

#include <span>

#include "battle/movement/MassAgentData.h"
#include "engine/math/Quaternion.h"

namespace Quillory {

class NavMeshQuery;
class Transform;

/// Copies the poses of a crowd out of their transforms, onto the navigation mesh. Main thread only. Nothing in
/// the game uses these two: the crowd's own steps read and write its transforms.
struct ReadTransformJob {
    std::span<const MassAgentData> Agents;
    /// The poses to fill. Either list may be empty.
    std::span<Vector3> Positions;
    std::span<Quaternion> Rotations;
    const NavMeshQuery& meshQuery;
    float NavMeshSearchDistance = 0;

    void Execute(size_t index, const Transform& transform) const;
};

/// Copies the poses back into the transforms, but for agents that are parked.
struct WriteTransformJob {
    std::span<const Vector3> Positions;
    std::span<const Quaternion> Rotations;

    void Execute(size_t index, Transform& transform) const;
};

}  // namespace Quillory
