#include "battle/ai/AIContextComponent.h"

#include "battle/BattleHelpers.h"
#include "battle/FightGame.h"

namespace Quillory {

void AIContextComponent::ResetActionState() {
    actionState &= static_cast<uint32_t>(AIActionState::BanRotation | AIActionState::Skilling);
    SetActionState(AIActionState::Move);
}

void AIContextComponent::NavigateTo(GameEntity* goal, NavigationType type) {
    navigateTarget = goal;
    navigationType = type;
}

void AIContextComponent::Pursue(GameEntity* goal, NavigationType type) {
    target = goal;
    NavigateTo(goal, type);
}

void AIContextComponent::SetNextPosition(const Vector3& corner) {
    nextPosition = corner;
    isNextPosition = true;
}

void AIContextComponent::StopNavigation() {
    ResetActionState();
    isNextPosition = false;
    NavigateTo(nullptr, NavigationType::None);
}

void AIContextComponent::ClearContext() {
    Pursue(nullptr, NavigationType::None);
    nextPosition = destination = {};
    isNextPosition = false;
    attackIndex = -1;
    actionState = static_cast<uint32_t>(AIActionState::Move);
}

AIContextComponent* AIContextOf(const GameEntity& actor) {
    FightGame* battle = GetFightGame();
    const AIEntity* aiEntity = battle ? battle->aIModule().FindEntity(actor.Index()) : nullptr;
    return aiEntity ? aiEntity->aiContextComponent() : nullptr;
}

REGISTER_ENTITY_COMPONENT(AIContextComponent)

}  // namespace Quillory
