#include "engine/navigation/CrowdGraph.h"

#include <mutex>

#include "engine/base/Debug.h"
#include "engine/navigation/NavMeshData.h"
#include "engine/navigation/NavMeshQuery.h"

namespace Quillory {

struct CrowdGraph::Shared {
    struct Searcher {
        explicit Searcher(std::shared_ptr<const NavMesh> mesh) : query(std::move(mesh)) {}

        NavMeshQuery query;
        NavPath path;
    };

    /// Each search borrows a searcher, because a searcher can only be used by one thread at a time.
    std::unique_ptr<Searcher> Borrow() {
        const std::lock_guard lock(mutex);
        if (idle.empty()) return std::make_unique<Searcher>(mesh);
        auto searcher = std::move(idle.back());
        idle.pop_back();
        return searcher;
    }
    void GiveBack(std::unique_ptr<Searcher> searcher) {
        const std::lock_guard lock(mutex);
        idle.push_back(std::move(searcher));
    }

    std::shared_ptr<const NavMesh> mesh;
    std::mutex mutex;
    std::vector<std::unique_ptr<Searcher>> idle;
};

CrowdGraph::CrowdGraph(std::vector<Vector3> vertices, std::vector<uint32_t> indices) {
    try {
        NavMeshData data{std::move(vertices), std::move(indices), {}, {}};
        data.Weld();
        mShared = std::make_shared<Shared>();
        mShared->mesh = std::make_shared<const NavMesh>(std::move(data));
    } catch (const Error& error) {
        mShared.reset();
        Debug::LogError("The crowd graph cannot be built: {0}", error.what());
    }
}

int CrowdGraph::TriangleCount() const {
    return mShared ? static_cast<int>(mShared->mesh->Data().TriangleCount()) : 0;
}

CrowdLocation CrowdGraph::From(const NavLocation& location) const {
    // `TriangleAt` counts from 0, and returns -1 for an invalid location.
    return {location.position, mShared->mesh->TriangleAt(location) + 1};
}

CrowdLocation CrowdGraph::Nearest(const Vector3& point, float radius) const {
    return mShared ? From(mShared->mesh->NearestInRadius(point, radius)) : CrowdLocation();
}

CrowdLocation CrowdGraph::Below(const Vector3& point) const {
    return mShared ? From(mShared->mesh->Below(point)) : CrowdLocation();
}

CrowdLocation CrowdGraph::LocationOf(int triangle) const {
    if (triangle < 1 || triangle > TriangleCount()) return {};
    const NavMeshData& data = mShared->mesh->Data();
    return {(data.Corner(triangle - 1, 0) + data.Corner(triangle - 1, 1) + data.Corner(triangle - 1, 2)) / 3, triangle};
}

bool CrowdGraph::FindPath(std::span<const CrowdLocation> stops, std::vector<Vector3>& corners) const {
    if (!mShared || stops.size() < 2) return false;
    // A `CrowdLocation` counts triangles from 1, the mesh counts them from 0. An invalid stop becomes an invalid
    // location, to which `FindPath` finds no path.
    const auto onMesh = [&](const CrowdLocation& stop) {
        return NavLocation{stop.position, stop.triangle > 0 ? mShared->mesh->PolygonOf(stop.triangle - 1) : 0};
    };

    // Several threads may search at the same time, each with its own searcher.
    auto searcher = mShared->Borrow();
    const NavPath& path = searcher->path;
    const size_t oldSize = corners.size();
    bool found = true;
    for (size_t i = 1; i < stops.size(); ++i) {
        searcher->query.FindPath(onMesh(stops[i - 1]), onMesh(stops[i]), NavFilter(), searcher->path);
        found = path.status == NavPathStatus::Complete && !path.corners.empty();
        if (!found) break;
        // Skip the start. Otherwise, a monster would turn back to the start whenever it receives a new path. If both
        // stops are at the same point, the path may only have one corner, which is kept.
        const int skipped = path.corners.size() > 1 ? 1 : 0;
        corners.insert(corners.end(), path.corners.begin() + skipped, path.corners.end());
    }
    mShared->GiveBack(std::move(searcher));

    if (!found) corners.resize(oldSize);
    return found;
}

}  // namespace Quillory
