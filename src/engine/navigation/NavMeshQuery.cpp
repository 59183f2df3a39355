#include "engine/navigation/NavMeshQuery.h"

#include "engine/navigation/NavTile.h"

namespace Quillory {

struct NavMeshQuery::Memory {
    /// Finds the polygons between the start and the goal, and returns their number. If the goal is unreachable, the
    /// last one is the reachable polygon that is nearest to the goal. Returns 0 on failure.
    int FindCorridor(const NavLocation& from, const NavLocation& to) {
        int length = 0;
        query.findPath(from.polygon, to.polygon, Floats(from.position), Floats(to.position), &filter, corridor.data(),
                       &length, corridor.size());
        return length;
    }

    dtNavMeshQuery query;
    dtQueryFilter filter;
    /// Whether a search started by `BeginFindPath` is in progress.
    bool searching = false;
    /// Buffer for the polygons along a path, from the start to the end. Has one entry for each node of the search, so
    /// there is room for every polygon that it can visit.
    std::vector<NavPolygon> corridor;
    std::vector<Vector3> corners;
    std::vector<uint8_t> flags;
};

NavMeshQuery::NavMeshQuery(std::shared_ptr<const NavMesh> mesh, int nodes) : mMesh(std::move(mesh)) {
    if (!mMesh) return;
    const int polygons = mMesh->Tile().OnlyTile().header->polyCount;
    nodes = std::max(nodes > 0 ? std::min(nodes, polygons) : polygons, 16) + 1;
    mMemory = std::make_unique<Memory>();
    if (dtStatusFailed(mMemory->query.init(&mMesh->Tile().mesh, nodes))) throw std::bad_alloc();
    mMemory->corridor.resize(nodes);
}

NavMeshQuery::~NavMeshQuery() = default;

NavLocation NavMeshQuery::MapLocation(const Vector3& centre, const Vector3& halfSize, uint32_t areas) const {
    return mMesh ? mMesh->NearestInBox(centre, halfSize, areas) : NavLocation();
}

bool NavMeshQuery::InSight(const NavLocation& from, const NavLocation& to) {
    Memory& memory = *mMemory;
    // Part of the way, from 0 to 1, after which the ray leaves the mesh. Greater than 1 if it stays on the mesh.
    float clearPart = 0;
    Vector3 wallNormal;
    int length = 0;
    memory.query.raycast(from.polygon, Floats(from.position), Floats(to.position), &memory.filter, &clearPart,
                         Floats(wallNormal), memory.corridor.data(), &length, memory.corridor.size());
    // The ray ignores heights, so check that it hasn't ended on another floor.
    return clearPart > 1 && length > 0 && memory.corridor[length - 1] == to.polygon;
}

bool NavMeshQuery::FindPath(const NavLocation& from, const NavLocation& to, const NavFilter& filter, NavPath& path) {
    path.Clear();
    if (!mMesh || !mMesh->IsValid(from.polygon) || !mMesh->IsValid(to.polygon)) return false;
    Memory& memory = *mMemory;
    // This ends any search that was started by `BeginFindPath`.
    memory.searching = false;
    memory.filter = ToDetour(filter);

    // Try the straight line first. The search passes through the midpoints of edges, which can bend a path across open
    // ground. If some areas cost more than others, the straight line may not be the cheapest path.
    const bool hasDefaultCosts = filter.costs == NavFilter().costs;
    if (hasDefaultCosts && InSight(from, to)) {
        path.status = NavPathStatus::Complete;
        path.corners.assign({from.position, to.position});
        return true;
    }

    int length = memory.FindCorridor(from, to);
    if (length == 0) return false;
    const NavPolygon last = memory.corridor[length - 1];
    const bool reachesGoal = last == to.polygon;
    path.status = reachesGoal ? NavPathStatus::Complete : NavPathStatus::Partial;

    // The path must end on the ground, not in the middle of a jump or another link. This can only happen if the goal is
    // unreachable, because goals are always on the ground.
    if (length > 1 && mMesh->IsLink(last)) --length;
    const Vector3 end = reachesGoal ? to.position : mMesh->NearestOn(memory.corridor[length - 1], to.position).position;
    Straighten(from.position, end, length, path);
    return true;
}

void NavMeshQuery::Straighten(const Vector3& from, const Vector3& to, int length, NavPath& path) {
    Memory& memory = *mMemory;
    memory.corners.resize(length + 2);
    memory.flags.resize(length + 2);
    int count = 0;
    memory.query.findStraightPath(Floats(from), Floats(to), memory.corridor.data(), length, Floats(memory.corners[0]),
                                  memory.flags.data(), nullptr, &count, length + 2);
    // Detour skips the first portal if it is exactly at the start of the path, even if it leads to a link. Mark the
    // link here.
    if (length > 1 && mMesh->IsLink(memory.corridor[1])) {
        const Vector3 offset = mMesh->Portal(memory.corridor[0], memory.corridor[1]).value().first - from;
        if (std::hypot(offset.x, offset.z) < 0.001f) memory.flags[0] |= DT_STRAIGHTPATH_OFFMESH_CONNECTION;
    }
    path.corners.assign(memory.corners.begin(), memory.corners.begin() + count);
    // List the corners where a link starts. This can't be the last corner, because each link ends at the next one.
    for (int i = 0; i + 1 < count; ++i) {
        if (memory.flags[i] & DT_STRAIGHTPATH_OFFMESH_CONNECTION) path.links.push_back(i);
    }
}

NavSearchStatus NavMeshQuery::BeginFindPath(const NavLocation& from, const NavLocation& to, const NavFilter& filter) {
    if (!mMesh) return NavSearchStatus::InvalidParam;
    Memory& memory = *mMemory;
    memory.filter = ToDetour(filter);
    const dtStatus status = memory.query.initSlicedFindPath(from.polygon, to.polygon, Floats(from.position),
                                                            Floats(to.position), &memory.filter);
    memory.searching = !dtStatusFailed(status);
    return memory.searching ? NavSearchStatus::InProgress : NavSearchStatus::InvalidParam;
}

NavSearchStatus NavMeshQuery::UpdateFindPath(int iterations) {
    if (!mMesh || !mMemory->searching) return NavSearchStatus::Failure;
    const dtStatus status = mMemory->query.updateSlicedFindPath(iterations, nullptr);
    if (dtStatusInProgress(status)) return NavSearchStatus::InProgress;
    return dtStatusSucceed(status) ? NavSearchStatus::Success : NavSearchStatus::Failure;
}

std::span<const NavPolygon> NavMeshQuery::EndFindPath() {
    if (!mMesh || !std::exchange(mMemory->searching, false)) return {};
    int length = 0;
    mMemory->query.finalizeSlicedFindPath(mMemory->corridor.data(), &length, mMemory->corridor.size());
    return std::span(mMemory->corridor).first(length);
}

}  // namespace Quillory
