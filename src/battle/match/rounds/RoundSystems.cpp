#include "actions/runner/ActionV2Component.h"
#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/FightGame.h"
#include "battle/BattleWorld.h"
#include "battle/GameValues.h"
#include "battle/TimeManager.h"
#include "battle/actors/animation/AnimatorComponent.h"
#include "battle/actors/state/ActorGroupComponent.h"
#include "battle/ai/AIContextComponent.h"
#include "battle/ai/AgentComponent.h"
#include "battle/combat/buffs/BuffComponent.h"
#include "battle/combat/skills/SkillComponent.h"
#include "battle/events/RoundEvents.h"
#include "battle/events/SkillEvents.h"
#include "battle/events/WeaponEvents.h"
#include "battle/match/AnnouncingSystem.h"
#include "battle/match/SceneComponent.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/match/football/FootBallComponent.h"
#include "battle/match/football/GoalResultComponent.h"
#include "battle/match/rounds/RoundOverComponent.h"
#include "battle/match/rounds/RoundStartComponent.h"
#include "battle/match/rounds/SceneTimeComponent.h"
#include "battle/movement/VelocityComponent.h"
#include "battle/weapons/WeaponComponent.h"
#include "battle/weapons/WeaponMeleeComponent.h"
#include "battle/weapons/WeaponReloadComponent.h"
#include "battle/weapons/camera/CameraHelper.h"
#include "battle/weapons/grenades/ParabolaComponent.h"
#include "core/events/RaiseEvent.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

namespace {

/// Returns a copy of the list of actors, because stopping one actor's actions may remove others from the original.
std::vector<EntityRef> ActorsOfRound(const GameEntity& scene) {
    std::vector<EntityRef> actors;
    for (const auto& [index, actor] : scene.actorGroupComponent()->actors) actors.push_back(FindEntity(index));
    return actors;
}

void LockPlayerSkills(bool locked) {
    GameEntity* player = LocalPlayer();
    if (!player || !player->skillComponent()) return;
    player->skillComponent()->SetSkilLockStateAll(locked);
    RaiseEvent(Quillory_ECS_UI_ChangeSkillLockState, SkillChangeEvent{player, ActorIndex(*player)});
}

/// Stops everything that the actor is doing. When actions end, they may destroy the actor, so it is checked again after
/// stopping them.
void StopActor(const EntityRef& actor) {
    if (auto* actions = actor ? actor->actionV2Component() : nullptr)
        actions->RemoveAllAction(PbProtocol::EInterruptType_Force);
    if (!actor) return;

    if (auto* weapon = actor->weaponComponent()) weapon->CancelPendingShots();
    if (auto* velocity = actor->velocityComponent()) velocity->SetAdd_velocity({});
    if (auto* animator = actor->animatorComponent()) animator->SetInteger("Skill", 0);
    if (auto* buffs = actor->buffComponent()) buffs->RemoveAllBuff();
    if (!actor) return;

    if (AIContextComponent* context = AIContextOf(*actor)) context->ClearContext();
    if (auto* agent = actor->agentComponent(); agent && agent->agent) {
        agent->agent->isStopped = true;
        // In the next round, `ChangeToNavMesh` only places and restarts the agent if this is false.
        agent->isOnNavMesh = false;
    }
}

/// Stops the ball. Players can't catch it until the next kick-off.
void StopBall(GameEntity& ball) {
    if (auto* flight = ball.parabolaComponent()) flight->m_bEnd = true;
    if (FootBallComponent* football = ball.footballComponent()) {
        football->curPlayerIndex = football->lastPlayerIndex = 0;
        football->canCatch = false;
        football->curFootballCamp = FootBallComponent::FootballCamp::None;
    }
    // Forget a goal that the server hasn't decided yet. Otherwise, the ball could come back into play.
    if (auto* goalResult = ball.goalResultComponent()) {
        goalResult->SetIsNew(false);
        goalResult->deadline = 0;
    }
}

/// Cancels the attack that the local player is charging with a melee weapon.
void CancelMeleeCharge() {
    const GameEntity* player = LocalPlayer();
    WeaponMeleeComponent* melee = player ? player->weaponMeleeComponent() : nullptr;
    if (!melee) return;
    melee->isMeleeTriger = melee->isCharge = false;
    melee->chargeValue = melee->pressDown = melee->pressUp = 0;
    RaiseEvent(MeleeChargeEvent{.isCharging = false});
}

}  // namespace

void EndRound(const RoundOverComponent& round) {
    if (GameModelId() != PbProtocol::EGameModeType_FootBall) return;
    // The scene exists here, because the component belongs to it. Keep a reference to check it again after raising
    // events, whose listeners may end the battle.
    const EntityRef scene = round.GetEntity();
    for (const EntityRef& actor : ActorsOfRound(*scene)) StopActor(actor);
    if (GameEntity* ball = FindEntity(round.GetFootBallIndex())) StopBall(*ball);
    TimeManager::PauseFightGame(true);
    CancelMeleeCharge();
    LockPlayerSkills(true);
    RaiseEvent(Quillory_ECS_UI_FootBallRoundOver, [&](EvtParam& param) { param.iParam = round.GetCurRoundIndex(); });
    RaiseEvent(Quillory_ECS_UI_Hide_CorssHair);
    if (!scene) return;

    // The actions that were stopped may have moved the camera.
    if (CameraHelper* camera = scene->sceneComponent()->cameraHelper()) {
        camera->cameraAnimDisOffset = 0;
        camera->cameraAnimPosOffset = {};
    }
    // In the next frame, `BulletSystem` removes all bullets.
    BattleValues().isRoundOverClearBullet = true;
}

class RoundStartSystem final : public AnnouncingSystem<RoundStartComponent> {
    void Announce(RoundStartComponent& round) override {
        if (GameModelId() == PbProtocol::EGameModeType_FootBall) KickOff(round);
        if (IsPveBattle()) StartWaves(round);
    }

    /// Starts a round of football: players can catch the ball, fire and use skills again.
    static void KickOff(RoundStartComponent& round) {
        // The scene exists here, because the component belongs to it.
        const EntityRef scene = round.GetEntity();
        // `GetIsOnce` is true until a round has started. The end time of the first round is that of the whole battle.
        const bool isFirstRound = round.GetIsOnce();
        if (isFirstRound) scene->sceneInfo()->roundOverTime = round.GetEndTime();
        round.SetIsOnce(false);
        const GameEntity* ball = FindEntity(round.GetFootBallIndex());
        if (auto* football = ball ? ball->footballComponent() : nullptr) football->canCatch = true;
        RaiseEvent(FootBallRoundStartEvent{.round = round.GetRoundIndex(), .endTime = round.GetEndTime()});
        // A listener may have ended the battle.
        if (!scene) return;

        for (const EntityRef& actor : ActorsOfRound(*scene)) {
            if (actor) ReadyWeapon(*actor);
        }
        LockPlayerSkills(false);
        // Show the HUD again.
        RaiseEvent(Quillory_ECS_UI_TriggerAnimation);
    }

    static void ReadyWeapon(GameEntity& actor) {
        if (WeaponComponent* weapon = actor.weaponComponent()) weapon->Recover();
        if (auto* reload = actor.weaponReloadComponent()) reload->SetIsReloading(false);
    }

    static void StartWaves(const RoundStartComponent& round) {
        // Resume the clock before raising the event. Otherwise this would cancel a pause that a listener starts. Don't
        // cancel a pause that has started earlier in this step either: if a player returns to the battle dead, it is
        // paused until the revival.
        if (!GetFightGame()->Pause()) round.GetEntity()->sceneTimeComponent()->OnRoundStart();
        RaiseEvent(RoundStartNotifyEvent{.round = round.GetRoundIndex(),
                                         .phase = RoundStartNotifyEvent::Phase::Running,
                                         .startTime = round.GetStartTime(),
                                         .endTime = round.GetEndTime()});
    }
};

class RoundOverSystem final : public AnnouncingSystem<RoundOverComponent> {
    void Announce(RoundOverComponent& round) override { EndRound(round); }
};

REGISTER_SYSTEM(RoundStartSystem)
REGISTER_SYSTEM(RoundOverSystem)

}  // namespace Quillory
