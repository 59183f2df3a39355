#pragma once

#include "engine/navigation/NavigationBake.h"

namespace Quillory {

struct BakeSolid {
    /// Three corners per triangle.
    std::vector<Vector3> surface;
    /// Whether the shape is convex. The ground inside a convex shape isn't walkable.
    bool convex = false;
};

/// A vertical prism. The ground inside it belongs to `area`.
struct BakeZone {
    std::array<Vector3, 4> outline;
    float bottom, top;
    int area;
};

/// Returns the triangles on which the centre of the given agent can be. Throws `Error` if the scene can't be baked.
NavMeshData BakeNavMesh(const NavigationBake& agent, std::span<const BakeSolid> solids,
                        std::span<const BakeZone> zones);

}  // namespace Quillory
