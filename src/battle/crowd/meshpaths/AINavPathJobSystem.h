#pragma once

#include <deque>
#include <memory>
#include <unordered_map>
#include <vector>

#include "battle/PauseFlag.h"
#include "battle/crowd/CrowdHelpers.h"
#include "ecs/framework/Systems.h"
#include "engine/navigation/NavMeshQuery.h"

namespace Quillory {

/// Guides the crowd to the player. Searches for paths on several threads, and caches them. A search can take several
/// fixed steps. No battle uses this system; to try it, call its `SetUp`, `FixedExecute` and `TearDown`.
class AINavPathJobSystem final : public ISystem,
                                 public ISetupSystem,
                                 public IFixedExecuteSystem,
                                 public ITearDownSystem {
public:
    bool UseCache = true;
    /// Maximum number of concurrent searches. Further requests wait.
    size_t MaxQueries = 64;
    /// Maximum number of polygons that a search may visit. Doubled when a search fails.
    int32_t MaxPathSize = 512;
    int32_t MaxIterations = 512;
    int32_t MaxMapWidth = 5000;

    void SetUp() override;
    void FixedExecute() override;
    void TearDown() override;

    /// Returns the key of a request in the cache. Different requests may have the same key.
    int32_t GetKey(int32_t fromX, int32_t fromZ, int32_t toX, int32_t toZ) const;
    /// Requests a path for the monster with the entity index `id`. `path` must be the monster's path component. If the
    /// cache contains the path, fills `path` immediately, otherwise in a later step.
    void RequestPath(uint64_t id, const Vector3& from, const Vector3& to, AIBoidsPath& path,
                     uint32_t areaMask = kAllAreas);
    void UpdatePathQueryAsync();
    size_t PendingCount() const { return QueryQueue.size(); }
    size_t CachedCount() const { return cachedPaths.size(); }

private:
    struct PathQueryData {
        uint64_t id;
        int32_t key;
        Vector3 from, to;
        uint32_t areaMask;
    };

    /// A running search. `FindPathJob` and `UpdateQueryStatusJob` are called on other threads, and only change this
    /// object.
    struct Slot {
        /// `Failed`: the search didn't reach the destination, perhaps because of its limit, so `Finish` may try again
        /// with a higher one. `Unresolved`: it did, but there is no path through the polygons that it found.
        enum Outcome { Searching, Found, Unresolved, Failed };

        void FindPathJob();
        /// Continues the search. When it ends, sets `outcome` and, if there is a path, `corners`.
        void UpdateQueryStatusJob(int32_t maxIterations);

        PathQueryData data;
        int32_t maxPathSize;
        std::unique_ptr<NavMeshQuery> query;
        bool begun = false;
        Outcome outcome = Searching;
        std::vector<Vector3> corners;
    };

    void TakeSlots();
    void Finish(const Slot& slot);
    static void OnSuccessQuery(uint64_t id, const std::vector<Vector3>& corners);
    /// Makes the monster request a path again in the next step.
    static void OnFailedQuery(uint64_t id);

    PauseFlag bGamePause;
    std::deque<PathQueryData> QueryQueue;
    std::vector<Slot> takenSlots;
    std::unordered_map<int32_t, std::vector<Vector3>> cachedPaths;
};

}  // namespace Quillory
