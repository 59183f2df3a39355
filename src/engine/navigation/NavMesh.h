#pragma once

#include <memory>
#include <optional>

#include "engine/navigation/NavPath.h"

namespace Quillory {

struct NavMeshData;
struct NavTile;

/// The ground on which agents walk. It never changes, and any thread may ask it.
class NavMesh {
public:
    /// Throws `Error` with the reason for broken data, too many triangles, or a link that ends off the mesh.
    explicit NavMesh(NavMeshData data);
    ~NavMesh();

    const NavMeshData& Triangles() const;

    // Over a polygon the nearest point is the one straight above or below.
    NavLocation NearestInBox(const Vector3& centre, const Vector3& halfSize, uint32_t areas = kAllAreas) const;
    NavLocation NearestInRadius(const Vector3& centre, float radius, uint32_t areas = kAllAreas) const;
    /// What a ray straight down hits.
    NavLocation Below(const Vector3& point) const;
    /// The point of that polygon that is nearest; of a link, the nearest between its ends.
    NavLocation On(NavPolygon polygon, const Vector3& point) const;

    bool IsValid(NavPolygon polygon) const;
    bool IsLink(NavPolygon polygon) const;
    /// The edge that leads from one polygon into the next, left end first; a single point beside a link.
    std::optional<std::pair<Vector3, Vector3>> Portal(NavPolygon from, NavPolygon to) const;

    /// Counted from 0; -1 for none.
    int TriangleAt(const NavLocation& location) const;
    NavPolygon PolygonOf(int triangle) const;

    /// For this folder.
    const NavTile& Tile() const { return *mTile; }

private:
    std::unique_ptr<NavTile> mTile;
};

}  // namespace Quillory
