#include "battle/actors/model/SpecilContainerComponent.h"

#include "engine/base/NotBuiltYet.h"

namespace Quillory {

EffectCtrl* SpecilContainerComponent::AddSingleEffect(const std::string&, GameEntity&) {
    NotBuiltYet("SpecilContainerComponent::AddSingleEffect");
    return {};
}

void SpecilContainerComponent::RemoveSingleEffect(const std::string&) {
    NotBuiltYet("SpecilContainerComponent::RemoveSingleEffect");
}

REGISTER_ENTITY_COMPONENT(SpecilContainerComponent)

}  // namespace Quillory
