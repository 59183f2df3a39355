#include "battle/AISwitchComponent.h"

#include "battle/BattleHelpers.h"
#include "battle/FightGame.h"

namespace Quillory {

const AISwitchComponent& AISwitches() {
    static const AISwitchComponent first;
    FightGame* battle = GetFightGame();
    const AISwitchComponent* switches = battle ? battle->aIModule().GetSingleEntity().aiSwtichComponent() : nullptr;
    return switches ? *switches : first;
}

REGISTER_ENTITY_COMPONENT(AISwitchComponent)

}  // namespace Quillory
