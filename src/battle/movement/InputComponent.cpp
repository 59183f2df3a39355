#include "battle/movement/InputComponent.h"

#include "engine/base/NotBuiltYet.h"

namespace Quillory {

void InputComponent::ShowOrHideController(bool) {
    NotBuiltYet("InputComponent::ShowOrHideController");
}

void InputComponent::ActivateJoystick(bool) {
    NotBuiltYet("InputComponent::ActivateJoystick");
}

REGISTER_ENTITY_COMPONENT(InputComponent)

}  // namespace Quillory
