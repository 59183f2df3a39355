#pragma once

#include <span>
#include <vector>

#include "battle/crowd/AIBoidsPath.h"
#include "core/managers/MonoSingletion.h"
#include "engine/jobs/Job.h"

namespace Quillory {

/// Searches for paths from many monsters to the same goal, on several threads. Reuses its buffers.
class NavMeshGraphMultiPathFinder {
public:
    ~NavMeshGraphMultiPathFinder() { Abort(); }

    /// Starts searching for a path from each valid element of `starts`. `CreateResult` appends the corners to the
    /// element of `paths` with the same index, which the caller must have cleared.
    void Schedule(const CrowdGraph& graph, std::span<const CrowdLocation> starts, const CrowdLocation& goal,
                  std::span<const Ref<AIBoidsPath>> paths);
    /// Waits for the search, and appends the corners that it found to the paths, which were empty when the search
    /// started. Clears a path if its search failed.
    void CreateResult();
    /// Waits for the search, and discards the result.
    void Abort();
    void Drop(size_t slot);

private:
    void Search(size_t from, size_t to);

    std::vector<Ref<AIBoidsPath>> findPathResultsArray;
    JobHandle mJob;
    // Data of the running job.
    CrowdGraph mGraph;
    std::vector<CrowdLocation> mStarts;
    CrowdLocation mGoal;
    std::vector<CrowdPath> mFound;
};

/// Finds locations and paths for the crowd on a copy of the scene's navigation mesh. If the scene has no mesh, finds
/// nothing.
class ZivIdarIviduve final : public MonoSingletion<ZivIdarIviduve> {
public:
    /// Returns the singleton. Creates it if necessary.
    static ZivIdarIviduve& Get();

    /// Copies the scene's navigation mesh. If there is none, logs an error and destroys this component.
    void Init();
    void Clear();
    const CrowdGraph& Graph() const { return m_kGraph; }

    CrowdLocation FindLocationWithinRange(const Vector3& pos, float radius) const;
    /// Returns the location straight below `start`. Searches from slightly above it.
    CrowdLocation FindLocation(const Vector3& start) const;
    Vector3 GetRandomPointOnNavMesh() const;

    /// Finds a path through all stops, and appends its corners to `points`, except for the first stop.
    void FindPathNative(std::span<const CrowdLocation> stops, std::vector<Vector3>& points) const;
    CrowdPath FindPath(const CrowdLocation& from, const CrowdLocation& to) const;
    void FindMultiPath(std::span<const CrowdLocation> startLocations, const CrowdLocation& endLocation,
                       std::span<const Ref<AIBoidsPath>> boidsPathList);
    /// Starts searching for a path from each of `startLocations` to `endLocation`. `CompleteMultiPath` waits for the
    /// search, and stores the paths in `boidsPathList`. Only one search can run at a time.
    void FindMultiPathAsync(std::span<const CrowdLocation> startLocations, const CrowdLocation& endLocation,
                            std::span<const Ref<AIBoidsPath>> boidsPathList);
    void CompleteMultiPath() { m_kPathMultiFinder.CreateResult(); }
    /// Discards the result for a monster that no longer exists.
    void DropFromMultiPath(size_t slot) { m_kPathMultiFinder.Drop(slot); }
    void AbortMultiPath() { m_kPathMultiFinder.Abort(); }

protected:
    void OnDestroy() override { Clear(); }

private:
    CrowdGraph m_kGraph;
    NavMeshGraphMultiPathFinder m_kPathMultiFinder;
};

}  // namespace Quillory
