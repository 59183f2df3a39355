#include "battle/ActorFacts.h"

#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/movement/TransformComponent.h"

namespace Quillory {

bool HasState(const GameEntity& actor, State states) {
    return actor.stateComponent() && actor.stateComponent()->HaveState(states);
}

int32_t ActorTypeOf(const GameEntity& actor) {
    return actor.actorDataComponent() ? actor.actorDataComponent()->actorType : 0;
}

Vector3 PositionOf(const GameEntity& actor) {
    return actor.transformComponent() ? actor.transformComponent()->GetPosition() : Vector3();
}

}  // namespace Quillory
