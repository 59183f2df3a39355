#include "battle/crowd/AIAnyPathUpdateSystem.h"

#include "battle/ActorHelpers.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/actors/ragdoll/PVE2MonsterFallingComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/crowd/MassAgent.h"
#include "battle/crowd/ZivIdarIviduve.h"
#include "battle/match/loading/BattleStart.h"
#include "core/profiling/ProfilerSample.h"
#include "ecs/world/GameSystems.h"
#include "engine/base/Debug.h"
#include "engine/time/Time.h"

namespace Quillory {

void AIAnyPathUpdateSystem::FindLocationJob::operator()(size_t i) const {
    if (!ValidFlags[i]) return;
    if (const CrowdLocation below = Graph.Below(Positions[i] + Vector3::Up() * 0.1f)) Locations[i] = below;
}

AIAnyPathUpdateSystem::AIAnyPathUpdateSystem()
    : CommonSystem(Matcher::AllOf<IdComponent, AIMassAgentComponent>().NoneOf<FormationUnitComponent>()) {}

void AIAnyPathUpdateSystem::FixedExecute() {
    if (count() == 0 || bGamePause || bFindPath || BattleStart::PreloadingResource()) return;
    const GameEntity* player = Crowd::FindPlayer();
    if (player && !PVE2GamePlayConstant::Get().IsAgentFollowSystemInFlight) StartFindPathLoop(PositionOf(*player));
}

void AIAnyPathUpdateSystem::StartFindPathLoop(const Vector3& playerPos) {
    const ProfilerSample sample("AINav.FrepareJobData");
    // `ZivIdarIviduve` finds the paths of the crowd, on several threads.
    ZivIdarIviduve& pathFinder = ZivIdarIviduve::Get();
    mPlayerPos = playerPos;
    m_kPlayerLocation =
        pathFinder.FindLocationWithinRange(playerPos, PVE2GamePlayConstant::Get().PlayerNavMeshSearchRadius);
    if (!m_kPlayerLocation) return Debug::LogWarning("[{0}]FindPath Abort Player Pos Invalid", Time::FrameCount());

    if (!ListMonsters()) return SteerAll();

    // `Cleanup` steers the monsters when this search has finished.
    pathFinder.FindMultiPathAsync(locations, m_kPlayerLocation, m_kAgentPathCache);
    bFindPath = true;
}

bool AIAnyPathUpdateSystem::ListMonsters() {
    entities.clear();
    locations.clear();
    m_kAgentPathCache.clear();
    bool anySearch = false;
    for (GameEntity& monster : GetEntities()) {
        // Also add the monsters that keep their path, because `SteerAll` has to steer them, too.
        entities.emplace_back(&monster);
        m_kAgentPathCache.emplace_back(Crowd::PathOf(monster));
        const CrowdLocation start = PrepareSearch(monster);
        locations.push_back(start);
        if (start) anySearch = true;
    }
    return anySearch;
}

CrowdLocation AIAnyPathUpdateSystem::PrepareSearch(const GameEntity& monster) const {
    const MassAgent* agent = Crowd::AgentOf(monster);
    AIBoidsPath* path = Crowd::PathOf(monster);
    if (!agent || !path || HasState(monster, State::Dead)) return {};
    if (Crowd::IsWaitingOutsideMap(agent->Position(), /*tolerance=*/1)) return {};

    // There is no path for a monster that is off the navigation mesh, or that is about to leave it.
    const bool isOnNavMesh = static_cast<bool>(agent->Location);
    if (!isOnNavMesh || WalksOverEdge(monster)) {
        path->HeadStraightFor(mPlayerPos);
        return {};
    }

    // Keep a path that still leads to the player, unless it is too old.
    const bool leadsToPlayer = Distance(mPlayerPos, path->Destination) <= Crowd::StopDistanceError;
    if (leadsToPlayer && Time::Now() - path->LastFindPathTime <= PVE2GamePlayConstant::Get().MonsterRePathMaxTime)
        return {};
    path->Clear();
    path->Destination = mPlayerPos;
    path->LastFindPathTime = Time::Now();
    return agent->Location;
}

bool AIAnyPathUpdateSystem::WalksOverEdge(const GameEntity& monster) const {
    const auto* falling = monster.monsterFallingComponent();
    return falling && falling->DirectPath(mPlayerPos);
}

/// Called at the end of the frame. If `StartFindPathLoop` has started a search, waits for it, and sends the monsters
/// along their new paths.
void AIAnyPathUpdateSystem::Cleanup() {
    if (!bFindPath) return;
    bFindPath = false;
    ZivIdarIviduve& pathFinder = ZivIdarIviduve::Get();
    for (size_t i = 0; i < entities.size(); ++i) {
        // Discard the result for a destroyed monster: its pooled path may already belong to another one.
        if (!entities[i]) pathFinder.DropFromMultiPath(i);
    }
    pathFinder.CompleteMultiPath();
    SteerAll();
}

void AIAnyPathUpdateSystem::SteerAll() {
    for (size_t i = 0; i < entities.size(); ++i) {
        const GameEntity* monster = entities[i].Get();
        MassAgent* agent = monster ? Crowd::AgentOf(*monster) : nullptr;
        AIBoidsPath* path = m_kAgentPathCache[i].Get();
        if (!agent || !path) continue;
        // The monster may have reached an edge during the search. If the player is far below, replace the new path with
        // a straight line to the player, so that the monster falls down.
        if (WalksOverEdge(*monster)) path->HeadStraightFor(mPlayerPos);
        if (!monster->HasComponent<StateComponent>() || HasState(*monster, State::Dead) || path->Points.empty())
            continue;
        path->Advance(agent->Position(), Crowd::StopDistanceError);
        Crowd::Steer(*agent, *path, /*metresBeforeCorner=*/Crowd::StopDistanceError);
    }
}

void AIAnyPathUpdateSystem::TearDown() {
    bGamePause.Clear();
    bFindPath = false;
    if (auto* pathFinder = ZivIdarIviduve::Instance()) pathFinder->AbortMultiPath();
}

bool AIAnyPathUpdateSystem::SetDestination(AIBoidsPath& path, const CrowdLocation& start) const {
    if (!start || !m_kPlayerLocation) return false;
    path.Stops = {start, m_kPlayerLocation};
    path.Clear();
    const ZivIdarIviduve& pathFinder = ZivIdarIviduve::Get();
    pathFinder.FindPathNative(path.Stops, path.Points);
    return !path.Points.empty();
}

void AIAnyPathUpdateSystem::SetDestinationBatch(std::span<const CrowdLocation> starts,
                                                std::span<const Ref<AIBoidsPath>> paths) const {
    ZivIdarIviduve& pathFinder = ZivIdarIviduve::Get();
    pathFinder.FindMultiPath(starts, m_kPlayerLocation, paths);
}

REGISTER_SYSTEM(AIAnyPathUpdateSystem)

}  // namespace Quillory
