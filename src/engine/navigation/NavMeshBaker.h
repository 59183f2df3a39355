#pragma once

#include "engine/navigation/NavigationBake.h"

namespace Quillory {

struct BakeSolid {
    /// Three corners a triangle.
    std::vector<Vector3> surface;
    /// Nobody walks inside a convex one.
    bool convex = false;
};

/// An upright prism whose ground is of one area.
struct BakeZone {
    std::array<Vector3, 4> outline;
    float bottom, top;
    int area;
};

/// The triangles on which the centre of such an agent can be. Throws `Error` with the reason.
NavMeshData BakeNavMesh(const NavigationBake& agent, std::span<const BakeSolid> solids,
                        std::span<const BakeZone> zones);

}  // namespace Quillory
