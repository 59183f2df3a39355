/*
 * Answers location and path queries for the crowd on a graph built from the scene's navigation
 * mesh. `Init` builds the graph, and single queries read it directly on the calling thread. A
 * batch towards one goal is copied into the multi path finder, searched by jobs, and written to
 * the paths only when the caller completes it. Starts, results and paths belong together by index.
 * Starting a batch or clearing the graph discards the previous batch.
 */
#include "battle/crowd/ZivIdarIviduve.h"

#include "core/profiling/ProfilerSample.h"
#include "engine/base/Debug.h"
#include "engine/jobs/Jobs.h"
#include "engine/math/Random.h"
#include "engine/navigation/NavMesh.h"
#include "engine/navigation/NavMeshData.h"
#include "engine/navigation/Navigation.h"

namespace Quillory {

void NavMeshGraphMultiPathFinder::Schedule(const CrowdGraph& graph, std::span<const CrowdLocation> starts,
                                           const CrowdLocation& goal, std::span<const Ref<AIBoidsPath>> paths) {
    constexpr size_t kBatch = 32, kTypicalCorners = 16;
    // Waits for a batch that is still running, because its jobs use the buffers that are replaced
    // below.
    Abort();
    // The shorter list decides: 5 starts and 3 paths give 3 searches.
    const size_t count = std::min(starts.size(), paths.size());
    findPathResultsArray.assign(paths.begin(), paths.begin() + count);
    mGraph = graph;
    mStarts.assign(starts.begin(), starts.begin() + count);
    mGoal = goal;
    // Never shrink this list, so that its elements keep their memory. The search only uses the first `count` elements,
    // and overwrites their old results.
    while (mFound.size() < count) mFound.emplace_back().corners.reserve(kTypicalCorners);
    mJob = Jobs::ScheduleRanges(count, kBatch, Bind<&NavMeshGraphMultiPathFinder::Search>(this));
}

// Runs on several threads. A call writes only to its own range of `mFound`, so it needs no lock.
void NavMeshGraphMultiPathFinder::Search(size_t from, size_t to) {
    for (size_t i = from; i < to; ++i) {
        CrowdPath& path = mFound[i];
        path.corners.clear();
        // `CreateResult` leaves a skipped path as it is, but clears a failed one.
        if (!mStarts[i]) path.outcome = CrowdPath::Skipped;
        else if (mGraph.FindPath(std::array{mStarts[i], mGoal}, path.corners)) path.outcome = CrowdPath::Found;
        else path.outcome = CrowdPath::Failed;
    }
}

void NavMeshGraphMultiPathFinder::CreateResult() {
    mJob.Complete();
    // `mFound` can be longer than this batch. After a batch of 50, one of 20 leaves 30 old results
    // at the end, which must not be read.
    for (size_t i = 0; i < findPathResultsArray.size(); ++i) {
        AIBoidsPath* path = findPathResultsArray[i].Get();
        if (!path) continue;
        if (mFound[i].outcome == CrowdPath::Failed) path->Clear();
        for (const Vector3& corner : mFound[i].corners) {
            // The position (0, 0, 0) means that there is no corner.
            const bool isCorner = corner.x != 0 || corner.y != 0 || corner.z != 0;
            if (isCorner) path->Points.push_back(corner);
        }
    }
    // The search has already ended, so this only releases its data.
    Abort();
}

void NavMeshGraphMultiPathFinder::Abort() {
    // Leaves an empty handle behind, so a second call, such as the destructor's after
    // `CreateResult`, has no job left to wait for.
    std::exchange(mJob, {}).Complete();
    findPathResultsArray.clear();
    mGraph = {};
}

void NavMeshGraphMultiPathFinder::Drop(size_t slot) {
    // Keeps the slot instead of erasing it, since erasing would pair the later paths with the
    // wrong results.
    if (slot < findPathResultsArray.size()) findPathResultsArray[slot] = nullptr;
}

ZivIdarIviduve& ZivIdarIviduve::Get() {
    if (!Instance()) CreateSingleton();
    return need(Instance(), "path finder");
}

void ZivIdarIviduve::Init() {
    Clear();
    const auto mesh = Navigation::Mesh();
    if (!mesh || mesh->Data().vertices.empty()) {
        Debug::LogError("Current Scene No NavMesh Found ! Init AnyPath Graph Failed");
        return SceneObject::DestroyImmediate(*this);
    }
    m_kGraph = CrowdGraph(mesh->Data().vertices, mesh->Data().indices);
}

void ZivIdarIviduve::Clear() {
    AbortMultiPath();
    m_kGraph = {};
}

CrowdLocation ZivIdarIviduve::FindLocationWithinRange(const Vector3& pos, float radius) const {
    return m_kGraph.Nearest(pos, radius);
}

CrowdLocation ZivIdarIviduve::FindLocation(const Vector3& start) const {
    const ProfilerSample sample("AINav.FindLocation");
    return m_kGraph.Below(start + Vector3::Up() * 0.1f);
}

Vector3 ZivIdarIviduve::GetRandomPointOnNavMesh() const {
    // Picks by triangle number, counted from 1, so the size of a triangle doesn't affect its
    // chance.
    return m_kGraph.LocationOf(1 + Random::Range(0, m_kGraph.TriangleCount())).position;
}

void ZivIdarIviduve::FindPathNative(std::span<const CrowdLocation> stops, std::vector<Vector3>& points) const {
    const ProfilerSample sample("AINav.FindPathBurstJob");
    m_kGraph.FindPath(stops, points);
}

CrowdPath ZivIdarIviduve::FindPath(const CrowdLocation& from, const CrowdLocation& to) const {
    CrowdPath path;
    FindPathNative(std::array{from, to}, path.corners);
    // `FindPathNative` returns no status, so a search without corners counts as failed.
    path.outcome = path.corners.empty() ? CrowdPath::Failed : CrowdPath::Found;
    return path;
}

void ZivIdarIviduve::FindMultiPath(std::span<const CrowdLocation> startLocations, const CrowdLocation& endLocation,
                                   std::span<const Ref<AIBoidsPath>> boidsPathList) {
    FindMultiPathAsync(startLocations, endLocation, boidsPathList);
    CompleteMultiPath();
}

void ZivIdarIviduve::FindMultiPathAsync(std::span<const CrowdLocation> startLocations, const CrowdLocation& endLocation,
                                        std::span<const Ref<AIBoidsPath>> boidsPathList) {
    const ProfilerSample sample("AINav.FindMultiPathBurstJob");
    m_kPathMultiFinder.Schedule(m_kGraph, startLocations, endLocation, boidsPathList);
}

}  // namespace Quillory
