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

/// A mesh in the library's form: a single tile.
struct NavTile {
    /// Of data that has passed its check. Throws `Error`.
    explicit NavTile(NavMeshData from);

    const dtMeshTile& Only() const { return *mesh.getTile(0); }

    const NavMeshData data;
    const NavPolygons pieces;
    /// Around everything, with some room.
    Vector3 low, high;
    /// The step of the library's coordinates.
    float cell = 0;
    dtNavMesh mesh;
    /// Only for the questions that change nothing in it.
    dtNavMeshQuery finder;
    /// The name of the first polygon; the others follow.
    NavPolygon first = 0;

private:
    void MeasureRoom();
    void CheckLinks() const;
};

dtQueryFilter ToDetour(const NavFilter& filter);

}  // namespace Quillory
