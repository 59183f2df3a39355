#include "battle/crowd/meshpaths/AINavPathSystem.h"

#include "battle/ActorHelpers.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/crowd/AIBoidsPath.h"
#include "battle/crowd/MassAgent.h"
#include "core/profiling/ProfilerSample.h"
#include "ecs/world/WorldModule.h"
#include "engine/navigation/Navigation.h"

namespace Quillory {

/// Sends each monster of the crowd along a path to the local player. Searches for a new path whenever the player has
/// moved. Battles use `AIAnyPathUpdateSystem` instead.
void AINavPathSystem::FixedExecute() {
    const GameEntity* player = Crowd::FindPlayer();
    if (bGamePause || !player) return;

    // Monsters in a formation are moved by the formation.
    const Matcher monsters = Matcher::AllOf<IdComponent, AIMassAgentComponent>().NoneOf<FormationUnitComponent>();
    for (const GameEntity& monster : Crowd::World().GetGroup(monsters).GetEntities()) {
        MassAgent* agent = Crowd::AgentOf(monster);
        AIBoidsPath* path = Crowd::PathOf(monster);
        if (!agent || !path || HasState(monster, State::Dead)) continue;
        const bool isWaitingOutsideMap = agent->Position().x <= Crowd::kWaitingPosition.x;
        if (isWaitingOutsideMap) continue;

        const bool hasPlayerMoved = Distance(PositionOf(*player), path->Destination) > Crowd::StopDistanceError;
        if (hasPlayerMoved) {
            path->Destination = PositionOf(*player);
            SetDestination(*path, agent->Position(), path->Destination);
        }

        // A path starts with the monster's own position, so `Advance` also returns true for a new path.
        const bool hasReachedCorner = path->Advance(agent->Position(), Crowd::StopDistanceError);
        if (hasReachedCorner) Crowd::Steer(*agent, *path, /*metresBeforeCorner=*/0);
    }
}

bool AINavPathSystem::SetDestination(AIBoidsPath& path, const Vector3& agentPos, const Vector3& destination) {
    const ProfilerSample sample("AINav.FindPath");
    if (!Navigation::CalculatePath(agentPos, destination, {}, m_SharedNavmeshPath)) return false;
    path.InitFromNavPath(m_SharedNavmeshPath);
    return true;
}

}  // namespace Quillory
