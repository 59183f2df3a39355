#include "battle/actors/life/PveActorSetUp.h"

#include "battle/AISwitchComponent.h"
#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/FightGame.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/events/BossEvents.h"
#include "battle/match/SceneComponent.h"
#include "battle/match/rounds/SceneTimeComponent.h"
#include "battle/pve/ActorBornEffectComponent.h"
#include "battle/pve/skills/ActorLocalSkillEffectComponent.h"
#include "core/events/RaiseEvent.h"
#include "engine/scene/Routine.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

using namespace PbProtocol;

namespace {

/// Disables all bots for three seconds. If the battle ends first, `bots` is destroyed, which also stops the routine.
Routine DisableBotsForBoss(AISwitchComponent& bots) {
    bots.Switch = false;
    co_await Seconds{3};
    bots.Switch = true;
}

void MoveToFightPositions(const FightGame& battle, GameEntity& scene, GameEntity& boss) {
    ActorBornEffectComponent::SetBossInitPos(scene, boss);
    // By design, only the first player in the list is moved.
    for (GameEntity& entity : battle.world().GetEntities()) {
        const auto* actor = entity.actorDataComponent();
        if (actor && actor->actorType == EActorType_Role && entity.HasComponent<TransformComponent>() &&
            entity.HasComponent<RenderTransformComponent>()) {
            return ActorBornEffectComponent::SetPlayerInitPosAndDir(scene, entity);
        }
    }
}

void StartBossFight(GameEntity& boss, int32_t actorTblId) {
    FightGame& battle = need(GetFightGame(), "battle");
    GameEntity& scene = battle.world().GetSingleEntity();
    const uint64_t index = boss.Index();
    if (auto* cameras = scene.sceneComponent()) cameras->cameraTarget = &boss;

    // Usually, a cutscene introduces the boss, and then moves the boss and the player to their positions. The bots wait
    // in the meantime. After a reconnect, there is no cutscene, so nobody has to wait.
    if (battle.isReconnect) MoveToFightPositions(battle, scene, boss);
    else if (auto* bots = battle.aIModule().GetSingleEntity().aiSwtichComponent())
        battle.StartCoroutine(DisableBotsForBoss(*bots));

    if (auto* time = scene.sceneTimeComponent()) time->OnBOSSFightStatusChange(true, actorTblId);
    ActorBornEffectComponent::SetBossFightAirWallActive(true);
    RaiseEvent(PVE2BossBornEvent{.bossIndex = index});
}

}  // namespace

void SetUpPveActor(GameEntity& entity, const ActorBaseData& base) {
    // The local player, elites and bosses use skills that this client simulates. The player can also be hurt by
    // touching a monster. Don't add this hit test twice.
    if (HasLocalPlayerId(entity) && !entity.HasComponent<ActorLocalSkillEffectComponent>()) {
        if (auto* skills = entity.AddComponent<ActorLocalSkillEffectComponent>()) skills->AddMonsterHitDamgeFilter();
    }
    if (base.actorType == EActorType_Elite || base.actorType == EActorType_Boss)
        entity.AddComponent<ActorLocalSkillEffectComponent>();

    if (base.actorType == EActorType_Boss) StartBossFight(entity, base.actorTblId);
}

}  // namespace Quillory
