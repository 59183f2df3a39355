#include "battle/match/TriggerType.h"

#include "actions/runner/ActionV2Component.h"
#include "battle/ActorHelpers.h"
#include "battle/UtilState.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/movement/GameEntityMap.h"
#include "engine/physics/Collider.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

bool Ignores(TriggerType type, const GameEntity& actor) {
    const bool isEnemy = actor.actorDataComponent() && actor.actorDataComponent()->IsEnemy;
    return (type == TriggerType::Self && actor.isLocalPlayer()) || (type == TriggerType::Enemy && isEnemy) ||
           (type == TriggerType::Friend && !isEnemy);
}

GameEntity* EntityOnObject(const SceneObject& object) {
    const auto* map = object.GetComponent<GameEntityMap>();
    return map ? map->entity() : nullptr;
}

GameEntity* PlayerOfThisClient(const Collider& collider) {
    GameEntity* actor = EntityOnObject(collider.Object());
    return actor && (actor->isLocalPlayer() || actor->isAI()) ? actor : nullptr;
}

bool IsRoleActor(const GameEntity& actor) {
    return ActorTypeOf(actor) == PbProtocol::EActorType_Role;
}

bool IsLivingActor(const GameEntity& actor) {
    return actor.stateComponent() && !HasState(actor, State::Dead);
}

bool IsReadyItem(const GameEntity* item) {
    const auto* actions = item ? item->actionV2Component() : nullptr;
    return actions && actions->GetSameActionIdRuningCount(GetGoldCoinBornActionID()) == 0;
}

}  // namespace Quillory
