#include "battle/ai/AIContextComponent.h"

#include "battle/GameCoreUtil.h"
#include "battle/game/FightGame.h"

namespace Quillory {

void AIContextComponent::ClearContext() {
    target = navigateTarget = nullptr;
    nextPosition = destination = {};
    isNextPosition = false;
    attackIndex = -1;
    actionState = static_cast<uint32_t>(AIActionState::Move);
}

AIContextComponent* AIContextOf(const GameEntity& actor) {
    FightGame* battle = GameCoreUtil::GetFightGame();
    const AIEntity* mind = battle ? battle->aIModule().FindEntity(actor.Index()) : nullptr;
    return mind ? mind->aiContextComponent() : nullptr;
}

REGISTER_ENTITY_COMPONENT(AIContextComponent)

}  // namespace Quillory
