#include "battle/weapons/WeaponComponent.h"

#include "engine/base/NotBuiltYet.h"

namespace Quillory {

void WeaponComponent::OnGameOver(GameEntity&) {
    NotBuiltYet("WeaponComponent::OnGameOver");
}

REGISTER_ENTITY_COMPONENT(WeaponComponent)

}  // namespace Quillory
