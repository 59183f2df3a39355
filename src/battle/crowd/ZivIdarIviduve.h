#pragma once

#include <span>
#include <vector>

#include "battle/crowd/AIBoidsPath.h"
#include "core/managers/MonoSingletion.h"
#include "engine/jobs/Job.h"

namespace Quillory {

/// Searches the paths of many monsters to one goal, beside the game. It keeps its buffers from search to search.
class NavMeshGraphMultiPathFinder {
public:
    ~NavMeshGraphMultiPathFinder() { Abort(); }

    /// Path i gets the way from start i; one whose start is no location stays as it is.
    void Schedule(const CrowdGraph& graph, std::span<const CrowdLocation> starts, const CrowdLocation& goal,
                  std::span<const Ref<AIBoidsPath>> paths);
    /// Waits for the search and appends its corners to the paths; a path that was not found is cleared.
    void CreateResult();
    /// Waits for the search and drops what it found.
    void Abort();
    void Drop(size_t slot);

private:
    void Search(size_t from, size_t to);

    std::vector<Ref<AIBoidsPath>> findPathResultsArray;
    JobHandle mJob;
    // The job's own.
    CrowdGraph mGraph;
    std::vector<CrowdLocation> mStarts;
    CrowdLocation mGoal;
    std::vector<CrowdPath> mFound;
};

/// Finds places and paths for the crowd, on a copy of the scene's navigation mesh. Without one it finds nothing.
class ZivIdarIviduve final : public MonoSingletion<ZivIdarIviduve> {
public:
    /// The one instance, made anew after a failed `Init`.
    static ZivIdarIviduve& Get();

    /// Copies the scene's mesh. In a scene without one: an error line, and the component is destroyed.
    void Init();
    void Clear();
    const CrowdGraph& Graph() const { return m_kGraph; }

    CrowdLocation FindLocationWithinRange(const Vector3& pos, float radius) const;
    /// The place straight below the point, searched from a little above.
    CrowdLocation FindLocation(const Vector3& start) const;
    Vector3 GetRandomPointOnNavMesh() const;

    /// Appends the corners of a way through all stops, those after the first stop.
    void FindPathNative(std::span<const CrowdLocation> stops, std::vector<Vector3>& points) const;
    CrowdPath FindPath(const CrowdLocation& from, const CrowdLocation& to) const;
    void FindMultiPath(std::span<const CrowdLocation> startLocations, const CrowdLocation& endLocation,
                       std::span<const Ref<AIBoidsPath>> boidsPathList);
    /// Begins a search. The paths get their corners in `CompleteMultiPath`. One search at a time.
    void FindMultiPathAsync(std::span<const CrowdLocation> startLocations, const CrowdLocation& endLocation,
                            std::span<const Ref<AIBoidsPath>> boidsPathList);
    void CompleteMultiPath() { m_kPathMultiFinder.CreateResult(); }
    /// Drops the result of this slot, which is for nobody any more.
    void DropFromMultiPath(size_t slot) { m_kPathMultiFinder.Drop(slot); }
    void AbortMultiPath() { m_kPathMultiFinder.Abort(); }

protected:
    void OnDestroy() override { Clear(); }

private:
    CrowdGraph m_kGraph;
    NavMeshGraphMultiPathFinder m_kPathMultiFinder;
};

}  // namespace Quillory
