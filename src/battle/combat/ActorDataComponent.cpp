/*
 * Looks up an actor's current properties; one that isn't stored reads as 0.
 */
#include "battle/combat/ActorDataComponent.h"

namespace Quillory {

int32_t ActorDataComponent::GetNowProperty(int32_t type) const {
    const auto found = nowProperty.find(type);
    return found == nowProperty.end() ? 0 : found->second;
}

REGISTER_ENTITY_COMPONENT(ActorDataComponent)

}  // namespace Quillory
