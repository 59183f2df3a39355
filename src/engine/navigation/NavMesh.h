#pragma once

#include <memory>
#include <optional>

#include "engine/navigation/NavPath.h"

namespace Quillory {

struct NavMeshData;
struct NavTile;

/// The ground on which agents can walk. Immutable and thread-safe.
class NavMesh {
public:
    /// Throws `Error` if the data is invalid, if there are too many triangles, or if a link doesn't end on the mesh.
    explicit NavMesh(NavMeshData data);
    ~NavMesh();

    const NavMeshData& Data() const;

    // Both functions return the nearest point on the mesh. If a polygon is directly above or below `centre`, its
    // nearest point is the one on the vertical line through `centre`, even on a slope.
    NavLocation NearestInBox(const Vector3& centre, const Vector3& halfSize, uint32_t areas = kAllAreas) const;
    NavLocation NearestInRadius(const Vector3& centre, float radius, uint32_t areas = kAllAreas) const;
    /// Returns the nearest point vertically below `point`.
    NavLocation Below(const Vector3& point) const;
    /// Returns the point on the polygon that is nearest to `point`. For a link, returns the nearest point on the line
    /// between its ends.
    NavLocation NearestOn(NavPolygon polygon, const Vector3& point) const;

    bool IsValid(NavPolygon polygon) const;
    bool IsLink(NavPolygon polygon) const;
    /// Returns the common edge of two neighbouring polygons, left end first. If one of them is a link, both points are
    /// the same. Null if the polygons aren't neighbours.
    std::optional<std::pair<Vector3, Vector3>> Portal(NavPolygon from, NavPolygon to) const;

    /// Returns the index of the triangle at this location, counting from 0, or -1 if the location is invalid or on a
    /// link.
    int TriangleAt(const NavLocation& location) const;
    NavPolygon PolygonOf(int triangle) const;

    /// Only used by `engine/navigation` itself.
    const NavTile& Tile() const { return *mTile; }

private:
    std::unique_ptr<NavTile> mTile;
};

}  // namespace Quillory
