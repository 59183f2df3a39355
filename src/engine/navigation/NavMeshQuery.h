#pragma once

#include <span>

#include "engine/navigation/NavMesh.h"

namespace Quillory {

enum class NavSearchStatus { InProgress, Success, Failure, InvalidParam };

/// The working memory of searches on a mesh, which it keeps alive. One thread at a time may search with it. Without a
/// mesh it finds nothing.
class NavMeshQuery {
public:
    /// A search that would need more than `nodes` polygons ends as a partial one; 0 is enough for every search.
    explicit NavMeshQuery(std::shared_ptr<const NavMesh> mesh, int nodes = 0);
    ~NavMeshQuery();

    const std::shared_ptr<const NavMesh>& Mesh() const { return mMesh; }
    /// The nearest point within the box. Any number of threads may ask at once.
    NavLocation MapLocation(const Vector3& centre, const Vector3& halfSize, uint32_t areas = kAllAreas) const;

    /// The corners of the cheapest way; false, and an invalid path, when one of the locations is none.
    bool FindPath(const NavLocation& from, const NavLocation& to, const NavFilter& filter, NavPath& path);

    /// A search in bounded steps: begin, update while it is in progress, end.
    NavSearchStatus BeginFindPath(const NavLocation& from, const NavLocation& to, const NavFilter& filter = {});
    /// A failure when none was begun.
    NavSearchStatus UpdateFindPath(int iterations);
    /// The corridor, valid until the next search; empty after a failure. It ends short of a goal that is out of reach.
    std::span<const NavPolygon> EndFindPath();

private:
    struct Memory;

    bool InSight(const NavLocation& from, const NavLocation& to);
    void Straighten(const Vector3& from, const Vector3& to, int length, NavPath& path);

    std::shared_ptr<const NavMesh> mMesh;
    std::unique_ptr<Memory> mMemory;
};

}  // namespace Quillory
