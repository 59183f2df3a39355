#include "battle/pve/PVE2MassActionComponent.h"

#include "engine/base/NotBuiltYet.h"

namespace Quillory {

void PVE2MassActionComponent::AddHitEffectMonster(GameEntity&, bool) {
    NotBuiltYet("PVE2MassActionComponent::AddHitEffectMonster");
}

void PVE2MassActionComponent::AddDeadActionMonster(GameEntity&) {
    NotBuiltYet("PVE2MassActionComponent::AddDeadActionMonster");
}

REGISTER_ENTITY_COMPONENT(PVE2MassActionComponent)

}  // namespace Quillory
