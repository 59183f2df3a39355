#include "battle/actors/life/KillInfoComponent.h"

#include "battle/BattleWorld.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "protocol/messages/Battle.h"

namespace Quillory {

void KillInfoComponent::SetData(const PbProtocol::Battle2CKillInfoNotify& message) {
    // If the server hasn't sent a score for the kill, the victim's own score is shown.
    int32_t score = message.killScore;
    const GameEntity* victim = FindEntity(message.killed);
    const auto* actor = victim ? victim->actorDataComponent() : nullptr;
    if (score == 0 && actor) score = actor->score;

    kills.push_back({.killer = message.killer,
                     .killed = message.killed,
                     .killerWeaponSkinId = message.weaponSkinId,
                     .killedWeaponSkinId = message.killedWeaponSkinId,
                     .continuousKillCount = message.continuousKillCount,
                     .killScoreNum = score,
                     .personalCardId = message.personalCardId,
                     .weaponOrSkillId = message.weaponOrSkillId,
                     .deadType = message.deadType,
                     .part = message.part});
    // If the killer has several kills in the same step, the helpers of all of them are in one list.
    auto& helpers = assist[message.killer];
    helpers.insert(helpers.end(), message.assistKiller.begin(), message.assistKiller.end());
}

REGISTER_ENTITY_COMPONENT(KillInfoComponent)

}  // namespace Quillory
