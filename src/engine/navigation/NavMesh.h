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
    /// Throws `Error` if the data is invalid, there are too many triangles, or a link ends off the mesh.
    explicit NavMesh(NavMeshData data);
    ~NavMesh();

    const NavMeshData& Triangles() const;

    // Both return the nearest point of the mesh. On a polygon directly above or below `centre`, that is the point on
    // the same vertical line.
    NavLocation NearestInBox(const Vector3& centre, const Vector3& halfSize, uint32_t areas = kAllAreas) const;
    NavLocation NearestInRadius(const Vector3& centre, float radius, uint32_t areas = kAllAreas) const;
    /// Returns the nearest point straight below `point`.
    NavLocation Below(const Vector3& point) const;
    /// Returns the point of the polygon that is nearest to `point`. For a link, the nearest point between its ends.
    NavLocation On(NavPolygon polygon, const Vector3& point) const;

    bool IsValid(NavPolygon polygon) const;
    bool IsLink(NavPolygon polygon) const;
    /// Returns the edge between two neighbouring polygons, left end first. If one of them is a link, both ends are the
    /// same point. Null if they aren't neighbours.
    std::optional<std::pair<Vector3, Vector3>> Portal(NavPolygon from, NavPolygon to) const;

    /// Returns the index of the triangle at this location, counted from 0. -1 if the location is invalid or on a link.
    int TriangleAt(const NavLocation& location) const;
    NavPolygon PolygonOf(int triangle) const;

    /// Only for use inside `engine/navigation`.
    const NavTile& Tile() const { return *mTile; }

private:
    std::unique_ptr<NavTile> mTile;
};

}  // namespace Quillory
