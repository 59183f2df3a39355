#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// A way between two points of the mesh that is not walked: a jump, a drop.
struct NavLinkData {
    Vector3 start, end;
    bool bothWays = true;

    FIELDS(NavLinkData, start, end, bothWays)
};

/// A navigation mesh as it is stored. Triangles are neighbours where they share two vertices.
struct NavMeshData {
    std::vector<Vector3> vertices;
    /// Three a triangle, clockwise seen from above.
    std::vector<uint32_t> indices;
    /// One a triangle; none means that all are "Walkable".
    std::vector<uint8_t> areas;
    std::vector<NavLinkData> links;

    FIELDS(NavMeshData, vertices, indices, areas, links)

    size_t TriangleCount() const { return indices.size() / 3; }
    const Vector3& Corner(size_t triangle, int corner) const { return vertices[indices[triangle * 3 + corner]]; }
    int AreaOf(size_t triangle) const { return areas.empty() ? 0 : areas[triangle]; }

    /// Throws `Error` with what is wrong.
    void Check() const;
    /// Vertices nearer than 0.001 become one, and triangles that lose a corner by it go. Checks first.
    void Weld();
};

}  // namespace Quillory
