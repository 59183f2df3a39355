#include "actions/runner/ActionV2Component.h"
#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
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
        agent->isOnNavMesh = false;
        agent->agent->isStopped = true;
    }
}

void StopBall(GameEntity& ball) {
    if (auto* flight = ball.parabolaComponent()) flight->m_bEnd = true;
    if (FootBallComponent* football = ball.footballComponent()) {
        football->curPlayerIndex = football->lastPlayerIndex = 0;
        football->canCatch = false;
        football->curFootballCamp = FootBallComponent::FootballCamp::None;
    }
    if (auto* offer = ball.goalResultComponent()) {
        offer->SetIsNew(false);
        offer->deadline = 0;
    }
}

void ReleaseMelee() {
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
    const EntityRef scene = round.GetEntity();
    for (const EntityRef& actor : ActorsOfRound(*scene)) StopActor(actor);
    if (GameEntity* ball = FindEntity(round.GetFootBallIndex())) StopBall(*ball);
    TimeManager::PauseFightGame(true);
    ReleaseMelee();
    LockPlayerSkills(true);
    RaiseEvent(Quillory_ECS_UI_FootBallRoundOver, [&](EvtParam& param) { param.iParam = round.GetCurRoundIndex(); });
    RaiseEvent(Quillory_ECS_UI_Hide_CorssHair);
    if (!scene) return;
    if (CameraHelper* camera = scene->sceneComponent()->cameraHelper()) {
        camera->cameraAnimDisOffset = 0;
        camera->cameraAnimPosOffset = {};
    }
    BattleValues().isRoundOverClearBullet = true;
}

class RoundStartSystem final : public AnnouncingSystem<RoundStartComponent> {
    void Announce(RoundStartComponent& round) override {
        if (GameModelId() == PbProtocol::EGameModeType_FootBall) KickOff(round);
        if (IsPveBattle()) StartWaves(round);
    }

    static void KickOff(RoundStartComponent& round) {
        const EntityRef scene = round.GetEntity();
        if (round.GetIsOnce()) scene->sceneInfo()->roundOverTime = round.GetEndTime();
        round.SetIsOnce(false);
        const GameEntity* ball = FindEntity(round.GetFootBallIndex());
        if (auto* football = ball ? ball->footballComponent() : nullptr) football->canCatch = true;
        RaiseEvent(FootBallRoundStartEvent{.round = round.GetRoundIndex(), .endTime = round.GetEndTime()});
        if (!scene) return;
        for (const EntityRef& actor : ActorsOfRound(*scene)) {
            if (actor) ReadyWeapon(*actor);
        }
        LockPlayerSkills(false);
        RaiseEvent(Quillory_ECS_UI_TriggerAnimation);
    }

    static void ReadyWeapon(GameEntity& actor) {
        if (WeaponComponent* weapon = actor.weaponComponent()) weapon->Recover();
        if (auto* reload = actor.weaponReloadComponent()) reload->SetIsReloading(false);
    }

    static void StartWaves(const RoundStartComponent& round) {
        // Resume the clock before raising the event. Otherwise this would cancel a pause that a listener starts.
        round.GetEntity()->sceneTimeComponent()->OnRoundStart();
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
