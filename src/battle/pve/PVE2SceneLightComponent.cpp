#include "battle/BattleHelpers.h"
#include "battle/FightGame.h"
#include "ecs/world/GameEntity.h"

namespace Quillory {

/// Not used. Only stores the current battle.
class PVE2SceneLightComponent final : public IComponent {
public:
    Ref<FightGame> fightGame;

    void Reactivate(Entity&) override { fightGame = GetFightGame(); }
};

REGISTER_ENTITY_COMPONENT(PVE2SceneLightComponent)

}  // namespace Quillory
