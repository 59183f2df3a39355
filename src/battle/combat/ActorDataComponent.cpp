#include "battle/combat/ActorDataComponent.h"

namespace Quillory {

void ActorDataComponent::InternalDestroy() {
    Camp = -1;
    IsEnemy = false;
    actorType = 0;
    profileData = nullptr;
}

REGISTER_ENTITY_COMPONENT(ActorDataComponent)

}  // namespace Quillory
