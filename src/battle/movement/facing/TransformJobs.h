#pragma once

#include <span>

#include "battle/movement/MassAgentData.h"
#include "engine/math/Quaternion.h"

namespace Quillory {

class NavMeshQuery;
class Transform;

/// Reads a crowd's poses from its transforms, and moves the positions onto the navigation mesh. Main thread only. The
/// game currently uses neither this job nor `WriteTransformJob`: the crowd accesses its transforms directly.
struct ReadTransformJob {
    std::span<const MassAgentData> Agents;
    /// Filled by the job. Either may be empty.
    std::span<Vector3> Positions;
    std::span<Quaternion> Rotations;
    const NavMeshQuery& meshQuery;
    float NavMeshSearchDistance = 0;

    void Execute(size_t index, const Transform& transform) const;
};

/// Writes the poses back to the transforms. Skips unused agents, which wait outside the scene.
struct WriteTransformJob {
    std::span<const Vector3> Positions;
    std::span<const Quaternion> Rotations;

    void Execute(size_t index, Transform& transform) const;
};

}  // namespace Quillory
