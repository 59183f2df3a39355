#include "battle/crowd/meshpaths/AINavPathSystem.h"

#include "battle/ActorHelpers.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/crowd/AIBoidsPath.h"
#include "battle/crowd/MassAgent.h"
#include "core/profiling/ProfilerSample.h"
#include "ecs/world/WorldModule.h"
#include "engine/navigation/Navigation.h"

namespace Quillory {

void AINavPathSystem::FixedExecute() {
    const GameEntity* player = Crowd::FindPlayer();
    if (bGamePause || !player) return;
    const Matcher monsters = Matcher::AllOf<IdComponent, AIMassAgentComponent>().NoneOf<FormationUnitComponent>();
    for (const GameEntity& monster : Crowd::World().GetGroup(monsters).GetEntities()) {
        MassAgent* agent = Crowd::AgentOf(monster);
        AIBoidsPath* path = Crowd::PathOf(monster);
        if (!agent || !path || HasState(monster, State::Dead) || agent->Position().x <= Crowd::kParked.x) continue;
        if (Distance(PositionOf(*player), path->Destination) > Crowd::StopDistanceError) {
            path->Destination = PositionOf(*player);
            SetDestination(*path, agent->Position(), path->Destination);
        }
        if (path->Advance(agent->Position(), Crowd::StopDistanceError)) Crowd::Steer(*agent, *path, 0);
    }
}

bool AINavPathSystem::SetDestination(AIBoidsPath& path, const Vector3& agentPos, const Vector3& destination) {
    const ProfilerSample sample("AINav.FindPath");
    if (!Navigation::CalculatePath(agentPos, destination, {}, m_SharedNavmeshPath)) return false;
    path.InitFromNavPath(m_SharedNavmeshPath);
    return true;
}

}  // namespace Quillory
