#include "battle/actors/state/ActorGroupComponent.h"

namespace Quillory {

REGISTER_ENTITY_COMPONENT(ActorGroupComponent)

}  // namespace Quillory
