#pragma once

#include <span>

#include "engine/navigation/NavMesh.h"

namespace Quillory {

/// A point on a `CrowdGraph`. Converts to false if the location is invalid.
struct CrowdLocation {
    Vector3 position;
    /// Index of the triangle, counting from 1; 0 if the location is invalid.
    int triangle = 0;

    explicit operator bool() const { return triangle != 0; }
};

/// A simple navigation mesh for crowds, without areas or links. Copies are cheap, because they share the mesh.
/// Thread-safe. Searches on an empty graph find nothing.
class CrowdGraph {
public:
    CrowdGraph() = default;
    /// Merges duplicate vertices. If the triangles are invalid, logs an error and leaves the graph empty.
    CrowdGraph(std::vector<Vector3> vertices, std::vector<uint32_t> indices);

    int TriangleCount() const;
    CrowdLocation Nearest(const Vector3& point, float radius) const;
    /// Returns the nearest point vertically below `point`.
    CrowdLocation Below(const Vector3& point) const;
    /// Returns the centre of a triangle. `triangle` counts from 1.
    CrowdLocation LocationOf(int triangle) const;

    /// Finds a path through all `stops`, and appends its corners, without the first stop. If a stop is invalid or
    /// unreachable, returns false and appends nothing.
    bool FindPath(std::span<const CrowdLocation> stops, std::vector<Vector3>& corners) const;

private:
    struct Shared;

    CrowdLocation From(const NavLocation& location) const;

    std::shared_ptr<Shared> mShared;
};

}  // namespace Quillory
