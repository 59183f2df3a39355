/*
 * Steers the crowd towards the player with navigation mesh searches that can spread over several
 * fixed steps. A request waits in the queue until a slot is free, and the slot then advances a
 * little on a worker thread in each step. When its search ends, the main thread caches and
 * delivers the corners, queues the request again with a higher limit, or gives up. Requests hold
 * an entity index instead of a path, because the monster may be gone by then.
 */
#include "battle/crowd/meshpaths/AINavPathJobSystem.h"

#include "battle/ActorHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/crowd/AIBoidsPath.h"
#include "battle/crowd/MassAgent.h"
#include "battle/crowd/meshpaths/PathUtils.h"
#include "core/profiling/ProfilerSample.h"
#include "ecs/world/WorldModule.h"
#include "engine/base/Debug.h"
#include "engine/jobs/Jobs.h"
#include "engine/math/Numbers.h"
#include "engine/navigation/Navigation.h"

namespace Quillory {

namespace {

// Upper bound for doubling `MaxPathSize`. From 512 it takes seven steps: 1024, 2048 and so on to
// 32768, then 65535 instead of 65536.
constexpr int32_t kMaxPathSize = 65535;

AIBoidsPath* PathOfIndex(uint64_t index) {
    const GameEntity* monster = FindEntity(index);
    return monster ? Crowd::PathOf(*monster) : nullptr;
}

}  // namespace

void AINavPathJobSystem::Slot::FindPathJob() {
    const Vector3 box = Vector3::One() * 10;
    const NavLocation from = query->MapLocation(data.from, box), to = query->MapLocation(data.to, box);
    if (from && to) query->BeginFindPath(from, to, {.areas = data.areaMask});
    // Also set if an end couldn't be mapped and no search was started, so the slot doesn't map its
    // ends again.
    begun = true;
}

void AINavPathJobSystem::Slot::UpdateQueryStatusJob(int32_t maxIterations) {
    // A longer path is cut off after this many corners, and still counts as found.
    constexpr int32_t kMaxCorners = 512;
    const NavSearchStatus status = query->UpdateFindPath(maxIterations);
    if (status == NavSearchStatus::InProgress) return;
    if (status != NavSearchStatus::Success) {
        // `Finish` tries again with a higher `maxPathSize`, unless it already has the highest value.
        outcome = Failed;
        return;
    }

    // The search has found a chain of polygons. Find the corners of the shortest path through them.
    const auto straight = PathUtils::FindStraightPath(*query->Mesh(), data.from, data.to, query->EndFindPath(),
                                                      std::min(maxPathSize, kMaxCorners));
    if (!straight) {
        // A higher `maxPathSize` wouldn't help, so `Finish` gives up.
        outcome = Unresolved;
        return;
    }
    outcome = Found;
    for (const StraightPathCorner& corner : *straight) corners.push_back(corner.location.position);
}

void AINavPathJobSystem::SetUp() {
    bGamePause.ListenForPauses();
    QueryQueue.clear();
    cachedPaths.clear();
    Debug::LogWarning("Init AINavPathJobSystem");
}

void AINavPathJobSystem::TearDown() {
    bGamePause.Clear();
    takenSlots.clear();
    Debug::LogWarning("Tear Down AINavPathJobSystem");
}

/// Sends each monster of the crowd along a path to the local player. Requests a new path whenever the player has moved.
/// Battles use `AIAnyPathUpdateSystem` instead.
void AINavPathJobSystem::FixedExecute() {
    const auto& monsters = Crowd::World().GetGroup(Matcher::AllOf<IdComponent, AIMassAgentComponent>());
    const GameEntity* player = Crowd::FindPlayer();
    if (!Crowd::IsAISwitchOn() || monsters.count() == 0 || bGamePause || !player) return;
    // Runs before the loop, so the monsters below already follow the paths that arrive in this
    // step, while their new requests are taken up in the next one.
    UpdatePathQueryAsync();
    for (const GameEntity& monster : monsters.GetEntities()) {
        MassAgent* agent = Crowd::AgentOf(monster);
        AIBoidsPath* path = Crowd::PathOf(monster);
        if (!agent || !path) continue;

        const bool hasPlayerMoved = Distance(PositionOf(*player), path->Destination) > Crowd::StopDistanceError;
        if (hasPlayerMoved) {
            // Set before the path arrives, so that the monster doesn't repeat its request in each
            // step of the search.
            path->Destination = PositionOf(*player);
            RequestPath(monster.Index(), agent->Position(), path->Destination, *path);
        }

        const bool hasReachedCorner = path->Advance(agent->Position(), Crowd::StopDistanceError);
        if (hasReachedCorner) Crowd::Steer(*agent, *path, /*metresBeforeCorner=*/0.3f);
    }
}

int32_t AINavPathJobSystem::GetKey(int32_t fromX, int32_t fromZ, int32_t toX, int32_t toZ) const {
    const auto width = static_cast<uint32_t>(MaxMapWidth);
    // The unsigned width makes large or negative values wrap around instead of overflowing. With a
    // width of 5000, (1, 2, 3, 4) gives (5000 + 2 + 3) * 5000 + 4 = 25025004.
    return static_cast<int32_t>((fromX * width + fromZ + toX) * width + toZ);
}

void AINavPathJobSystem::RequestPath(uint64_t id, const Vector3& from, const Vector3& to, AIBoidsPath& path,
                                     uint32_t areaMask) {
    const int32_t key = GetKey(ToInt(from.x), ToInt(from.z), ToInt(to.x), ToInt(to.z));
    if (UseCache && cachedPaths.contains(key)) path.InitFromWayPoints(cachedPaths.at(key));
    else QueryQueue.push_back({id, key, from, to, areaMask});
}

void AINavPathJobSystem::UpdatePathQueryAsync() {
    const ProfilerSample sample("AINav.FindPath");
    TakeSlots();
    Jobs::ParallelFor(takenSlots.size(), 1, [this](size_t i) {
        Slot& slot = takenSlots[i];
        if (!slot.begun) slot.FindPathJob();
        slot.UpdateQueryStatusJob(MaxIterations);
    });
    // Runs after all jobs of this step, because `Finish` changes the queue, the cache and the
    // paths, which aren't private to a slot.
    for (auto slot = takenSlots.rbegin(); slot != takenSlots.rend(); ++slot) Finish(*slot);
    std::erase_if(takenSlots, [](const Slot& slot) { return slot.outcome != Slot::Searching; });
}

void AINavPathJobSystem::TakeSlots() {
    const ProfilerSample sample("AINav.PrepareJobData");
    for (; !QueryQueue.empty() && takenSlots.size() < MaxQueries; QueryQueue.pop_front()) {
        const PathQueryData& request = QueryQueue.front();
        // The path may have been cached while the request waited, for example for another monster
        // with the same key.
        if (UseCache && cachedPaths.contains(request.key)) OnSuccessQuery(request.id, cachedPaths.at(request.key));
        else
            takenSlots.push_back(
                {request, MaxPathSize, std::make_unique<NavMeshQuery>(Navigation::Mesh(), MaxPathSize)});
    }
}

// If three slots with a limit of 512 fail in the same step, each asks for 1024, so `MaxPathSize`
// doubles once and not three times.
void AINavPathJobSystem::Finish(const Slot& slot) {
    if (slot.outcome == Slot::Searching) return;
    if (slot.outcome == Slot::Found) {
        if (UseCache) cachedPaths[slot.data.key] = slot.corners;
        return OnSuccessQuery(slot.data.id, slot.corners);
    }
    if (slot.outcome == Slot::Unresolved || slot.maxPathSize >= kMaxPathSize) return OnFailedQuery(slot.data.id);
    // The search may have failed because it wasn't allowed to visit enough polygons. Try again with twice the limit.
    MaxPathSize = std::max(MaxPathSize, std::min(2 * slot.maxPathSize, kMaxPathSize));
    QueryQueue.push_back(slot.data);
}

void AINavPathJobSystem::OnSuccessQuery(uint64_t id, const std::vector<Vector3>& corners) {
    if (AIBoidsPath* path = PathOfIndex(id)) path->InitFromWayPoints(corners);
}

void AINavPathJobSystem::OnFailedQuery(uint64_t id) {
    // Unless the player is within `StopDistanceError` of the origin, this makes `FixedExecute` see
    // a moved player and request a path again.
    if (AIBoidsPath* path = PathOfIndex(id)) path->Destination = {};
}

}  // namespace Quillory
