#pragma once

#include <deque>
#include <memory>
#include <unordered_map>
#include <vector>

#include "battle/PauseFlag.h"
#include "battle/crowd/CrowdFacts.h"
#include "ecs/framework/Systems.h"
#include "engine/navigation/NavMeshQuery.h"

namespace Quillory {

/// Leads the crowd to the player by searches that run in jobs, some steps of each in a fixed step, and remembers the
/// paths. No battle runs it: who wants it calls its phases.
class AINavPathJobSystem final : public ISystem,
                                 public ISetupSystem,
                                 public IFixedExecuteSystem,
                                 public ITearDownSystem {
public:
    bool UseCache = true;
    /// How many searches run at once; the others wait.
    size_t MaxQueries = 64;
    /// How many polygons a search may visit. It doubles after a failure.
    int32_t MaxPathSize = 512;
    int32_t MaxIterations = 512;
    int32_t MaxMapWidth = 5000;

    void SetUp() override;
    void FixedExecute() override;
    void TearDown() override;

    /// The key of a request among the remembered paths. Different requests can have the same.
    int32_t GetKey(int32_t fromX, int32_t fromZ, int32_t toX, int32_t toZ) const;
    /// Fills the path at once when it is known, else later that of the entity with this index.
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

    /// A search that runs; its two jobs touch nothing else.
    struct Slot {
        enum Outcome { Searching, Found, Unresolved, Failed };

        void FindPathJob();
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
    /// Lets the monster ask again with the next step.
    static void OnFailedQuery(uint64_t id);

    PauseFlag bGamePause;
    std::deque<PathQueryData> QueryQueue;
    std::vector<Slot> takenSlots;
    std::unordered_map<int32_t, std::vector<Vector3>> cachedPaths;
};

}  // namespace Quillory
