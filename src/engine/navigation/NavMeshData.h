#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// A link between two points of the mesh, for example for a jump or a drop.
struct NavLinkData {
    Vector3 start, end;
    bool bothWays = true;

    FIELDS(NavLinkData, start, end, bothWays)
};

/// The stored data of a navigation mesh. Two triangles are neighbours if they share two vertices.
struct NavMeshData {
    std::vector<Vector3> vertices;
    /// Three per triangle, in clockwise order as seen from above.
    std::vector<uint32_t> indices;
    /// One per triangle. If empty, all triangles are "Walkable".
    std::vector<uint8_t> areas;
    std::vector<NavLinkData> links;

    FIELDS(NavMeshData, vertices, indices, areas, links)

    size_t TriangleCount() const { return indices.size() / 3; }
    const Vector3& Corner(size_t triangle, int corner) const { return vertices[indices[triangle * 3 + corner]]; }
    int AreaOf(size_t triangle) const { return areas.empty() ? 0 : areas[triangle]; }

    /// Throws `Error` if the data is invalid.
    void Check() const;
    /// Calls `Check`, merges vertices that are less than 0.001 m apart, and removes triangles that have collapsed.
    void Weld();
};

}  // namespace Quillory
