#include "battle/ActorHelpers.h"

#include "battle/BattleHelpers.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/movement/TransformComponent.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

bool HasState(const GameEntity& actor, State states) {
    return actor.stateComponent() && actor.stateComponent()->HaveState(states);
}

int32_t ActorTypeOf(const GameEntity& actor) {
    return actor.actorDataComponent() ? actor.actorDataComponent()->actorType : 0;
}

bool IsDead(const GameEntity& actor) {
    return HasState(actor, State::Dead);
}

int32_t CampOf(const GameEntity& actor) {
    return actor.actorDataComponent() ? actor.actorDataComponent()->Camp : -1;
}

Vector3 PositionOf(const GameEntity& actor) {
    return actor.transformComponent() ? actor.transformComponent()->GetPosition() : Vector3();
}

Vector3 MiddleOf(const GameEntity& actor) {
    return RootOf(actor) ? actor.transformComponent()->MiddleNode()->Position() : Vector3();
}

Transform* RootOf(const GameEntity& actor) {
    return actor.transformComponent() ? actor.transformComponent()->GetRoot() : nullptr;
}

bool IsPveBattle() {
    return GameModelId() == PbProtocol::EGameModeType_PVE;
}

}  // namespace Quillory
