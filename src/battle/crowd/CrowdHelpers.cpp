/*
 * Gives the crowd systems shared access to the battle's world, its actors, the camera and the
 * ground, and turns a monster's path into orders for its agent. The lookups keep no state: they
 * query the current battle on each call, and several return null or a default if a part is absent.
 * `Steer` links the two components that `AgentOf` and `PathOf` return.
 */
#include "battle/crowd/CrowdHelpers.h"

#include "battle/AISwitchComponent.h"
#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/FightGame.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/crowd/AIMassAgentComponent.h"
#include "battle/match/SceneComponent.h"
#include "battle/queries/RayQueries.h"
#include "ecs/world/AIModule.h"
#include "ecs/world/WorldModule.h"
#include "engine/render/Camera.h"

namespace Quillory {

WorldModule& Crowd::World() {
    return need(GetFightGame(), "battle owner").world();
}

bool Crowd::IsAISwitchOn() {
    const auto* bots = need(GetFightGame(), "battle owner").aIModule().GetSingleEntity().aiSwtichComponent();
    // Without the switch component, bots count as disabled.
    return bots && bots->Switch;
}

GameEntity* Crowd::FindPlayer() {
    GameEntity* player = LocalPlayer();
    return player && player->HasComponent<TransformComponent>() ? player : nullptr;
}

const GameEntity* Crowd::NearestRole(const Vector3& from) {
    constexpr float kMaxDistance = 9999;
    const GameEntity* nearest = nullptr;
    float minDistance = kMaxDistance;
    const Matcher playersAndBots =
        Matcher::AllOf<TagRoleTypeComponent, TransformComponent>().NoneOf<TagMonsterTypeComponent>();
    for (const GameEntity& actor : World().GetGroup(playersAndBots).GetEntities()) {
        const float distance = Distance(PositionOf(actor), from);
        // The search starts at the limit, so an actor at exactly 9999 m is ignored. Of two actors
        // at the same distance, the first one found is kept.
        if (distance >= minDistance) continue;
        minDistance = distance;
        nearest = &actor;
    }
    return nearest;
}

Vector3 Crowd::CameraForward() {
    auto* scene = GetSceneComponent<SceneComponent>();
    const Camera* camera = scene ? scene->mainCamera() : nullptr;
    // Without a scene or camera, callers still get a usable direction.
    return camera ? camera->GetTransform().Forward() : Vector3::Forward();
}

Vector3 Crowd::OnGroundNear(const Vector3& playerPos, Vector3 position) {
    const Vector3 above = position + Vector3::Up() * PVE2GamePlayConstant::Get().MonsterBornHeightSearchOffset;
    Vector3 ground;
    // The search starts above the position, but only the height of a ground hit is copied. After
    // any other result, the position is returned unchanged, without the search offset.
    if (CheckVerticalCollisionNearPlayerPos(playerPos, above, -30, ground) == HitSurface::Ground && ground != Vector3())
        position.y = ground.y;
    return position;
}

MassAgent* Crowd::AgentOf(const GameEntity& monster) {
    const auto* crowd = monster.aiMassAgentComponent();
    return crowd ? crowd->massAgent() : nullptr;
}

AIBoidsPath* Crowd::PathOf(const GameEntity& monster) {
    const auto* crowd = monster.aiMassAgentComponent();
    return crowd ? crowd->agentPath() : nullptr;
}

void Crowd::Steer(MassAgent& agent, const AIBoidsPath& path, float metresBeforeCorner) {
    // The last corner of the path is the player's position. Stop next to the player, close enough to hit.
    const bool isLast = path.CurrentPointIndex + 1 >= path.Points.size();
    // With three corners, index 2 counts as the last. So does an empty path, for which
    // `GetCurrentPos` returns the destination. An agent with a radius of 0.4 m then gets a stop
    // distance of 0.5 m.
    agent.StopDistance = isLast ? agent.Radius + StopDistanceError : metresBeforeCorner;
    agent.SetDestination(path.GetCurrentPos());
}

}  // namespace Quillory
