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
    ZivIdarIviduve& finder = ZivIdarIviduve::Get();
    mPlayerPos = playerPos;
    m_kPlayerLocation =
        finder.FindLocationWithinRange(playerPos, PVE2GamePlayConstant::Get().PlayerNavMeshSearchRadius);
    if (!m_kPlayerLocation) return Debug::LogWarning("[{0}]FindPath Abort Player Pos Invalid", Time::FrameCount());

    entities.clear();
    locations.clear();
    m_kAgentPathCache.clear();
    bool anySearch = false;
    for (GameEntity& monster : GetEntities()) {
        entities.emplace_back(&monster);
        m_kAgentPathCache.emplace_back(Crowd::PathOf(monster));
        if (locations.emplace_back(Prepare(monster))) anySearch = true;
    }
    if (!anySearch) return SteerAll();
    finder.FindMultiPathAsync(locations, m_kPlayerLocation, m_kAgentPathCache);
    bFindPath = true;
}

CrowdLocation AIAnyPathUpdateSystem::Prepare(const GameEntity& monster) const {
    const MassAgent* agent = Crowd::AgentOf(monster);
    AIBoidsPath* path = Crowd::PathOf(monster);
    if (!agent || !path || HasState(monster, State::Dead) || Crowd::IsParked(agent->Position(), 1)) return {};
    if (!agent->Location || FallsStraight(monster)) {
        path->HeadStraightFor(mPlayerPos);
        return {};
    }
    if (Distance(mPlayerPos, path->Destination) <= Crowd::StopDistanceError &&
        Time::Now() - path->LastFindPathTime <= PVE2GamePlayConstant::Get().MonsterRePathMaxTime) {
        return {};
    }
    path->Clear();
    path->Destination = mPlayerPos;
    path->LastFindPathTime = Time::Now();
    return agent->Location;
}

bool AIAnyPathUpdateSystem::FallsStraight(const GameEntity& monster) const {
    const auto* falling = monster.monsterFallingComponent();
    return falling && falling->DirectPath(mPlayerPos);
}

void AIAnyPathUpdateSystem::Cleanup() {
    if (!std::exchange(bFindPath, false)) return;
    ZivIdarIviduve& finder = ZivIdarIviduve::Get();
    for (size_t i = 0; i < entities.size(); ++i) {
        // Discard the result for a destroyed monster: its pooled path may already belong to another one.
        if (!entities[i]) finder.DropFromMultiPath(i);
    }
    finder.CompleteMultiPath();
    SteerAll();
}

void AIAnyPathUpdateSystem::SteerAll() {
    for (size_t i = 0; i < entities.size(); ++i) {
        const GameEntity* monster = entities[i].Get();
        MassAgent* agent = monster ? Crowd::AgentOf(*monster) : nullptr;
        AIBoidsPath* path = m_kAgentPathCache[i].Get();
        if (!agent || !path) continue;
        if (FallsStraight(*monster)) path->HeadStraightFor(mPlayerPos);
        if (!monster->HasComponent<StateComponent>() || HasState(*monster, State::Dead) || path->Points.empty())
            continue;
        path->Advance(agent->Position(), Crowd::StopDistanceError);
        Crowd::Steer(*agent, *path, Crowd::StopDistanceError);
    }
}

void AIAnyPathUpdateSystem::TearDown() {
    bGamePause.Clear();
    bFindPath = false;
    if (auto* finder = ZivIdarIviduve::Instance()) finder->AbortMultiPath();
}

bool AIAnyPathUpdateSystem::SetDestination(AIBoidsPath& path, const CrowdLocation& start) const {
    if (!start || !m_kPlayerLocation) return false;
    path.Stops = {start, m_kPlayerLocation};
    path.Clear();
    ZivIdarIviduve::Get().FindPathNative(path.Stops, path.Points);
    return !path.Points.empty();
}

void AIAnyPathUpdateSystem::SetDestinationBatch(std::span<const CrowdLocation> starts,
                                                std::span<const Ref<AIBoidsPath>> paths) const {
    ZivIdarIviduve::Get().FindMultiPath(starts, m_kPlayerLocation, paths);
}

REGISTER_SYSTEM(AIAnyPathUpdateSystem)

}  // namespace Quillory
