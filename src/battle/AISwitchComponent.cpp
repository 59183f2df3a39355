#include "battle/AISwitchComponent.h"

#include "battle/FightGame.h"
#include "battle/GameCoreUtil.h"

namespace Quillory {

const AISwitchComponent& AISwitches() {
    static const AISwitchComponent first;
    FightGame* battle = GameCoreUtil::GetFightGame();
    const AISwitchComponent* switches = battle ? battle->aIModule().GetSingleEntity().aiSwtichComponent() : nullptr;
    return switches ? *switches : first;
}

REGISTER_ENTITY_COMPONENT(AISwitchComponent)

}  // namespace Quillory
