#include "battle/match/football/Ball.h"

#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/FightGame.h"
#include "battle/combat/skills/SkillComponent.h"
#include "battle/events/SkillEvents.h"
#include "battle/match/football/FootBallComponent.h"
#include "core/events/RaiseEvent.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

GameEntity* FindFootBall() {
    const FightGame* battle = GetFightGame();
    if (!battle) return nullptr;
    for (GameEntity& entity : battle->world().GetEntities()) {
        if (entity.HasComponent<FootBallComponent>()) return &entity;
    }
    return nullptr;
}

bool IsHeldBall(const GameEntity& entity) {
    const FootBallComponent* football = entity.footballComponent();
    return football && football->curPlayerIndex != 0;
}

void LockWeaponSkill(GameEntity& actor, bool locked) {
    if (!actor.isLocalPlayer() || !actor.skillComponent()) return;
    actor.skillComponent()->SetSkillLockState(locked, PbProtocol::ESkillSlotType_Weapon);
    RaiseEvent(Quillory_ECS_UI_ChangeSkillLockState, SkillChangeEvent{&actor, ActorIndex(actor)});
}

}  // namespace Quillory
