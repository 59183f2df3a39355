#pragma once

#include <span>

#include "engine/navigation/NavMesh.h"

namespace Quillory {

enum class NavSearchStatus { InProgress, Success, Failure, InvalidParam };

/// Finds paths on a navigation mesh, and keeps the mesh alive. Not thread-safe, except for `MapLocation`. If the mesh
/// is null, nothing is found.
class NavMeshQuery {
public:
    /// `nodes` limits the number of polygons that a search may visit; 0 means no limit. A search that reaches this
    /// limit returns a partial path.
    explicit NavMeshQuery(std::shared_ptr<const NavMesh> mesh, int nodes = 0);
    ~NavMeshQuery();

    const std::shared_ptr<const NavMesh>& Mesh() const { return mMesh; }
    /// Returns the nearest point on the mesh within the box.
    NavLocation MapLocation(const Vector3& centre, const Vector3& halfSize, uint32_t areas = kAllAreas) const;

    /// Finds the cheapest path. If one of the locations is invalid, returns false and sets `path` to invalid.
    bool FindPath(const NavLocation& from, const NavLocation& to, const NavFilter& filter, NavPath& path);

    /// Starts a search that can be spread over several calls. Call `UpdateFindPath` while the search is in progress,
    /// then `EndFindPath`.
    NavSearchStatus BeginFindPath(const NavLocation& from, const NavLocation& to, const NavFilter& filter = {});
    /// Continues the search. Returns `Failure` if no search was started.
    NavSearchStatus UpdateFindPath(int iterations);
    /// Returns the polygons along the path. Empty if the search has failed. If the goal is unreachable, the path ends
    /// as close to it as possible. The result is valid until the next search.
    std::span<const NavPolygon> EndFindPath();

private:
    struct Memory;

    /// Returns whether the straight line between two locations stays on the mesh.
    bool InSight(const NavLocation& from, const NavLocation& to);
    /// Fills `path` with the shortest line through the first `length` polygons of the buffer `corridor`.
    void Straighten(const Vector3& from, const Vector3& to, int length, NavPath& path);

    std::shared_ptr<const NavMesh> mMesh;
    std::unique_ptr<Memory> mMemory;
};

}  // namespace Quillory
