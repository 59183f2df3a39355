/*
 * Registers the component that tracks a monster's fall; the header holds its status checks.
 */
#include "battle/pve/PVE2MonsterFallingComponent.h"

#include "engine/base/NotBuiltYet.h"

namespace Quillory {

void PVE2MonsterFallingComponent::StartFalling() {
    NotBuiltYet("PVE2MonsterFallingComponent::StartFalling");
}

REGISTER_ENTITY_COMPONENT(PVE2MonsterFallingComponent)

}  // namespace Quillory
