#pragma once

#include <span>

#include "engine/navigation/NavMesh.h"

namespace Quillory {

/// A point on a `CrowdGraph`; all zero for none.
struct CrowdLocation {
    Vector3 position;
    /// Counted from 1.
    int triangle = 0;

    explicit operator bool() const { return triangle != 0; }
};

/// Triangles for the paths of crowds, without areas and links. A copy is cheap and shares them, and any thread may ask
/// it. An empty graph finds nothing.
class CrowdGraph {
public:
    CrowdGraph() = default;
    /// Welds the vertices. Empty, with an error line, for broken triangles.
    CrowdGraph(std::vector<Vector3> vertices, std::vector<uint32_t> indices);

    int TriangleCount() const;
    CrowdLocation Nearest(const Vector3& point, float radius) const;
    /// What a ray straight down hits.
    CrowdLocation Below(const Vector3& point) const;
    /// The middle of a triangle, counted from 1.
    CrowdLocation LocationOf(int triangle) const;

    /// Appends the corners after the first stop; false, and nothing, when a stop is none or out of reach.
    bool FindPath(std::span<const CrowdLocation> stops, std::vector<Vector3>& corners) const;

private:
    struct Shared;

    CrowdLocation From(const NavLocation& location) const;

    std::shared_ptr<Shared> mShared;
};

}  // namespace Quillory
