#include "battle/weapons/InitialWeaponComponent.h"

#include "engine/base/NotBuiltYet.h"

namespace Quillory {

void InitialWeaponComponent::OnGameOver(GameEntity&) {
    NotBuiltYet("InitialWeaponComponent::OnGameOver");
}

REGISTER_ENTITY_COMPONENT(InitialWeaponComponent)

}  // namespace Quillory
