#include "battle/crowd/BoidsSystems.h"

#include "battle/ActorHelpers.h"
#include "battle/crowd/AIBoidsAgentComponent.h"
#include "battle/crowd/AIBoidsPath.h"
#include "battle/crowd/CrowdHelpers.h"
#include "battle/crowd/MassAgent.h"
#include "battle/movement/RigibodyComponent.h"
#include "battle/movement/VelocityComponent.h"
#include "core/profiling/ProfilerSample.h"
#include "ecs/world/WorldModule.h"
#include "engine/jobs/Jobs.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Time.h"

namespace Quillory {

static EntityRange<GameEntity> FlockMembers() {
    return Crowd::World().GetGroup(Matcher::AllOf<IdComponent, AIBoidsAgentComponent>()).GetEntities();
}

/// Returns the agent that moves this member of a flock. Null if its model has none.
static AIBoidsAgent* BoidOf(const GameEntity& member) {
    return member.aiBoidsAgentComponent()->boidsAgent.Get();
}

static void StopIfArrived(const GameEntity& entity, AIBoidsAgent& agent) {
    const bool isOnItsWay = Distance(agent.Position(), agent.Destination()) > agent.StopingDistance;
    if (isOnItsWay) return;
    agent.Stop();
    if (auto* velocity = entity.velocityComponent()) velocity->SetBase_velocity({});
}

/// Steers monsters that move as a flock around each other. The job calculates an impulse for each of their agents, on
/// several threads. If `ChangeTransform` is false, the impulses are ignored, and agents only stop when they have
/// arrived.
void AIBoidsJobSystem::FixedExecute() {
    constexpr size_t kAgentsPerBatch = 5;
    entities.clear();
    mAgents.clear();
    for (const GameEntity& member : FlockMembers()) {
        if (!BoidOf(member)) continue;
        mAgents.push_back(BoidOf(member)->GetData(static_cast<int32_t>(entities.size())));
        entities.push_back(&member);
    }
    mImpulses.assign(entities.size(), {});
    job.DeltaTime = Time::DeltaTime();
    job.Agents = mAgents;
    job.Impulses = mImpulses;
    {
        const ProfilerSample sample("JBS.Boids");
        Jobs::ParallelFor(entities.size(), kAgentsPerBatch, job);
    }

    const ProfilerSample sample("JBS.Transform");
    for (size_t i = 0; i < entities.size(); ++i) {
        AIBoidsAgent& agent = *BoidOf(*entities[i]);
        if (ChangeTransform) {
            agent.ApplyImpulse(*entities[i], mImpulses[i]);
            PushOut(*entities[i]);
        }
        StopIfArrived(*entities[i], agent);
    }
}

void AIBoidsJobSystem::PushOut(const GameEntity& entity) const {
    auto* body = entity.rigibodyComponent();
    if (!body) return;
    const AIBoidsAgent& agent = *BoidOf(entity);
    for (const GameEntity* neighbour : entities) {
        const AIBoidsAgent& other = *BoidOf(*neighbour);
        const Vector2 away = agent.Position() - other.Position();
        const float distance = away.Length(), overlap = agent.Radius + other.Radius - distance;
        const bool canBePushed = agent.CanDistinguish(other);
        if (!canBePushed || distance <= 0 || overlap <= 0) continue;
        // Each of the two agents moves by half of the overlap. The other one follows when `PushOut` is called for it.
        const float ownShare = agent.GetDistinguishWeigth(other);
        const Vector2 push = away * (overlap * ownShare / distance);
        body->MovePosition(body->GetPosition() + Vector3{push.x, 0, push.y});
    }
}

void AIBoidsFollowSystem::FixedExecute() {
    if (!Crowd::IsAISwitchOn()) return;
    for (const GameEntity& member : FlockMembers()) {
        AIBoidsAgent* agent = BoidOf(member);
        const GameEntity* enemy = agent ? Crowd::NearestRole(agent->GetTransform().Position()) : nullptr;
        if (!enemy) continue;
        agent->StopingDistance = agent->Radius + Crowd::StopDistanceError;
        agent->SetDestination(PositionOf(*enemy));
    }
}

void AIDirectPathSystem::FixedExecute() {
    for (const GameEntity& member : FlockMembers()) {
        AIBoidsAgent* agent = BoidOf(member);
        const AIBoidsPath* path = member.aiBoidsAgentComponent()->agentPath.Get();
        if (!agent || !path) continue;
        // Once the agent has passed all corners of its path, 1 m from the destination is close enough.
        agent->StopingDistance = path->Finished() ? 1 : 0;
        agent->SetDestination(path->Destination);
    }
}

void AIAgentsTargetSystem::FixedExecute() {
    if (!Crowd::IsAISwitchOn()) return;
    for (const GameEntity& monster :
         Crowd::World().GetGroup(Matcher::AllOf<IdComponent, AIMassAgentComponent>()).GetEntities()) {
        MassAgent* agent = Crowd::AgentOf(monster);
        const GameEntity* enemy = agent ? Crowd::NearestRole(agent->Position()) : nullptr;
        if (!enemy) continue;
        agent->StopDistance = agent->Radius + Crowd::StopDistanceError;
        agent->SetDestination(PositionOf(*enemy));
    }
}

}  // namespace Quillory
