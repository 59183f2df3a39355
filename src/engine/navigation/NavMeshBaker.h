#pragma once

#include "engine/navigation/NavigationBake.h"

namespace Quillory {

struct BakeSolid {
    /// Corners of the triangles, three for each.
    std::vector<Vector3> surface;
    /// Whether the shape is convex. Ground inside a convex shape isn't walkable.
    bool convex = false;
};

/// A vertical prism. Ground inside the prism belongs to `area`.
struct BakeZone {
    std::array<Vector3, 4> outline;
    float bottom, top;
    int area;
};

/// Returns the navigation mesh for an agent: the walkable ground that is at least the agent's radius away from walls
/// and ledges. Throws `Error` if the scene can't be baked.
NavMeshData BakeNavMesh(const NavigationBake& agent, std::span<const BakeSolid> solids,
                        std::span<const BakeZone> zones);

}  // namespace Quillory
