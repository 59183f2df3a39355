#pragma once

#include <recastnavigation/DetourNavMesh.h>
#include <recastnavigation/DetourNavMeshQuery.h>

#include "engine/navigation/NavPath.h"
#include "engine/navigation/NavPolygons.h"

namespace Quillory {

static_assert(std::is_same_v<NavPolygon, dtPolyRef> && sizeof(Vector3) == 3 * sizeof(float));

inline const float* Floats(const Vector3& v) {
    return reinterpret_cast<const float*>(&v);
}

inline float* Floats(Vector3& v) {
    return reinterpret_cast<float*>(&v);
}

/// A navigation mesh in Detour's format, stored as a single tile.
struct NavTile {
    /// `from` must have passed `NavMeshData::Check`. Throws `Error` if the mesh is too large, or if a link doesn't end
    /// on the mesh.
    explicit NavTile(NavMeshData from);

    const dtMeshTile& OnlyTile() const { return *mesh.getTile(0); }

    const NavMeshData data;
    const NavPolygons pieces;
    /// Bounds of the mesh, with a margin.
    Vector3 low, high;
    /// Size in metres of one unit of Detour's 16-bit coordinates.
    float cell = 0;
    dtNavMesh mesh;
    /// Shared by all threads. Don't use this query for path searches, which would modify it.
    dtNavMeshQuery finder;
    /// ID of the first polygon. The other polygons have consecutive IDs.
    NavPolygon first = 0;

private:
    /// Sets `low`, `high` and `cell`.
    void MeasureBounds();
    /// Throws `Error` if a link doesn't end on the mesh.
    void CheckLinks() const;
};

dtQueryFilter ToDetour(const NavFilter& filter);

}  // namespace Quillory
