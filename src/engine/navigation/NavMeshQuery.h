#pragma once

#include <span>

#include "engine/navigation/NavMesh.h"

namespace Quillory {

enum class NavSearchStatus { InProgress, Success, Failure, InvalidParam };

/// Searches for paths on a mesh, which it keeps alive. Not thread-safe, except for `MapLocation`. With a null mesh,
/// nothing is found.
class NavMeshQuery {
public:
    /// `nodes` limits the number of polygons that a search may visit; 0 means no limit. A search that reaches the limit
    /// returns a partial path.
    explicit NavMeshQuery(std::shared_ptr<const NavMesh> mesh, int nodes = 0);
    ~NavMeshQuery();

    const std::shared_ptr<const NavMesh>& Mesh() const { return mMesh; }
    /// Returns the nearest point within the box.
    NavLocation MapLocation(const Vector3& centre, const Vector3& halfSize, uint32_t areas = kAllAreas) const;

    /// Finds the cheapest path. Returns false, with an invalid `path`, if one of the locations is invalid.
    bool FindPath(const NavLocation& from, const NavLocation& to, const NavFilter& filter, NavPath& path);

    /// Starts a search in limited steps. Call `UpdateFindPath` while it is in progress, then `EndFindPath`.
    NavSearchStatus BeginFindPath(const NavLocation& from, const NavLocation& to, const NavFilter& filter = {});
    /// Returns `Failure` if no search was started.
    NavSearchStatus UpdateFindPath(int iterations);
    /// Returns the polygons along the path, valid until the next search. Empty if the search failed. If the goal is
    /// unreachable, the path ends as near to it as possible.
    std::span<const NavPolygon> EndFindPath();

private:
    struct Memory;

    bool InSight(const NavLocation& from, const NavLocation& to);
    void Straighten(const Vector3& from, const Vector3& to, int length, NavPath& path);

    std::shared_ptr<const NavMesh> mMesh;
    std::unique_ptr<Memory> mMemory;
};

}  // namespace Quillory
