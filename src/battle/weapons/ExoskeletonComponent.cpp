#include "battle/weapons/ExoskeletonComponent.h"

#include "engine/base/NotBuiltYet.h"

namespace Quillory {

void ExoskeletonComponent::OnGameOver(GameEntity&) {
    NotBuiltYet("ExoskeletonComponent::OnGameOver");
}

REGISTER_ENTITY_COMPONENT(ExoskeletonComponent)

}  // namespace Quillory
