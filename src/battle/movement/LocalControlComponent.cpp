#include "battle/movement/LocalControlComponent.h"

#include "actions/runner/ActionV2Component.h"

namespace Quillory {

bool LocalControlComponent::MayMove() const {
    const auto* actions = GetEntity()->actionV2Component();
    const bool isStunned = actions && actions->IsStunned();
    return Moveable && !InFlight && !isStunned;
}

REGISTER_ENTITY_COMPONENT(LocalControlComponent)

}  // namespace Quillory
