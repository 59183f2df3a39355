#include "battle/actors/RenderTransformComponent.h"

#include "engine/base/NotBuiltYet.h"

namespace Quillory {

void RenderTransformComponent::OnGameOver(GameEntity&) {
    NotBuiltYet("RenderTransformComponent::OnGameOver");
}

REGISTER_ENTITY_COMPONENT(RenderTransformComponent)

}  // namespace Quillory
