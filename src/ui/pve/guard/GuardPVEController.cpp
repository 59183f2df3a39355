#include "ui/pve/guard/GuardPVEController.h"

#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/TimeManager.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/effects/EffectCtrl.h"
#include "battle/events/HealthEvents.h"
#include "battle/events/PickUpEvents.h"
#include "battle/events/RoundEvents.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/match/UsePhraseComponent.h"
#include "core/events/RaiseEvent.h"
#include "core/strings/ParseNumber.h"
#include "core/strings/StringFunctions.h"
#include "engine/scene/ComponentClass.h"
#include "engine/time/Time.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/profile/TableValues.h"
#include "render/effects/PlayHelpers.h"
#include "ui/battleinfo/timer/PveMissionChangeEvent.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Widgets.h"

namespace Quillory {

void IngameGuardPVEView::CreateView(SceneObject& root) {
    TeamScoreTxt = HudText::Find(&root, "DynamicRoot/TeamScore");
    Wave = HudText::Find(&root, "DynamicRoot/Wave");
    CurrentNum = HudText::Find(&root, "DynamicRoot/DoorHpBarNode/MissionTarget/CurrentNum");
    TargetNum = HudText::Find(&root, "DynamicRoot/DoorHpBarNode/MissionTarget/TargetNum");
    ActorLv = HudText::Find(&root, "DynamicRoot/DoorHpBarNode/ActorExp/CurLv");
    OwnNum = HudText::Find(&root, "DynamicRoot/Scores/OwnNum");
}

void GuardPVEController::SetUp() {
    m_View->ActorLv.SetText("1");
    HudUtil::Fill(m_View->ActorExpBarImage, 0);
    const SceneInfoComponent* scene = GetSceneInfo();
    if (!scene || !scene->gameModeInfosData) return;
    // The first end condition contains the total number of waves (`y`).
    const auto* conditions = scene->gameModeInfosData->gameover_cond.Get();
    if (conditions && !conditions->vector3_list.empty()) totalWave = conditions->vector3_list[0].y;
    if (const auto* rounds = scene->RuleData(PbProtocol::EGRT_Round)) ReadMissionTargets(ValuesOf(rounds->param1));
}

void GuardPVEController::ReadMissionTargets(std::span<const std::string> entries) {
    constexpr std::string_view kTargets = "2";
    for (const std::string& entry : entries) {
        const auto fields = SplitFields(entry, '|');
        if (fields.empty() || fields[0] != kTargets) continue;
        for (size_t i = 1; i < fields.size(); ++i)
            missionTarget.push_back(ParseInteger<int32_t>(fields[i]).value_or(0));
    }
}

void GuardPVEController::Attach() {
    lastUpdateTime = Time::RealtimeSinceStartup();
    AddEvents();
    bindPlayerInfoView();
    for (const HudText& number : {m_View->OwnNum, m_View->CurrentNum, m_View->TargetNum}) number.SetText("0");
    ShowWarning(false);
    SetTargetEffectGFX(kNoProgress);
}

// Listens for everything that changes the displayed numbers: the team's health and score, the wave and its target.
void GuardPVEController::AddEvents() {
    using Self = GuardPVEController;
    mEvents.Listen(Quillory_ECS_UI_Player_Die, Bind<&Self::OnLifeChange>(this));
    mEvents.Listen(Quillory_ECS_UI_Player_Recover, Bind<&Self::OnLifeChange>(this));
    mEvents.Listen(Quillory_ECS_UI_GameScoreChange, Bind<&Self::SetScore>(this));
    mEvents.Listen(Quillory_ECS_UI_DropEntityInfo, Bind<&Self::SetOwnCount>(this));
    mEvents.Listen(Quillory_ECS_UI_BattleInfoNotify, Bind<&Self::setMissionInfo>(this));
    mEvents.Listen(Quillory_ECS_UI_RoundReadyStartNotify, Bind<&Self::SetWave>(this));
    mEvents.Listen(Quillory_ECS_UI_RoundStartNotify, Bind<&Self::SetWave>(this));
    mEvents.Listen(Quillory_ECS_UI_PveExp, Bind<&Self::SetExp>(this));
    mEvents.Listen(Quillory_ECS_UI_HpChange, Bind<&Self::OnHpChange>(this));
}

void GuardPVEController::OnDestroy() {
    ReturnEffect();
    m_kActorInfoMap.clear();
    UIController::OnDestroy();
}

void GuardPVEController::Tick() {
    if (Time::RealtimeSinceStartup() - lastUpdateTime < updateInternal) return;
    lastUpdateTime += updateInternal;
    leftTime -= updateInternal;
    ShowWarning(leftTime >= 0 && leftTime <= kWarningSeconds && !isGetTarget && isInRound);
}

void GuardPVEController::ShowWarning(bool visible) {
    HudUtil::Show(m_View->targetGfxObj, visible);
    if (visible) PlayParticle(m_View->targetGfxObj.Get(), true);
}

void GuardPVEController::SetScore(const GameScoreChangeEvent& record) {
    const auto* player = GetPlayerComponent<ActorDataComponent>();
    if (player && player->Camp == record.camp) m_View->TeamScoreTxt.SetTextFormat("{0}", record.score);
}

void GuardPVEController::SetOwnCount(const DropEntityInfoEvent& record) {
    if (IsLocalPlayer(record.actor)) m_View->OwnNum.SetTextFormat("{0}", record.count);
}

void GuardPVEController::SetExp(const PveExpEvent& record) {
    if (!IsLocalPlayerIndex(record.actorIndex)) return;
    m_View->ActorLv.SetTextFormat("{0}", record.level);
    HudUtil::Fill(m_View->ActorExpBarImage, HudUtil::Ratio(record.experience, record.needed));
}

void GuardPVEController::SetWave(const Event& event) {
    const auto record = ReadEvent<RoundStartNotifyEvent>(event);
    isInRound = event.evtName == Quillory_ECS_UI_RoundStartNotify;
    curWave = record.round;
    m_View->Wave.SetTextFormat("{0}/{1}", curWave, totalWave);
    leftTime = static_cast<float>((record.endTime - TimeManager::GetServerTime()) / 1000);
    setMissionNum();
}

void GuardPVEController::setMissionInfo(const BattleInfoNotifyEvent& record) {
    if (!record.waveEnergy || record.waveEnergy->empty()) return;
    missionCurrent = *record.waveEnergy;
    setMissionNum();
}

void GuardPVEController::setMissionNum() {
    const int64_t waveIndex = int64_t{curWave} - 1;
    // Both are 0 if the wave has no entry.
    const int32_t current = HudUtil::At(missionCurrent, waveIndex);
    const int32_t target = HudUtil::At(missionTarget, waveIndex);
    m_View->CurrentNum.SetTextFormat("{0}", current);
    if (waveIndex < std::ssize(missionTarget)) m_View->TargetNum.SetTextFormat("{0}", target);

    // A wave without a target counts as successful, but doesn't show the effect for it.
    isGetTarget = current >= target;
    if (isGetTarget && target > 0) SetTargetEffectGFX(kTargetReached);
    else if (isGetTarget || current != 0) SetTargetEffectGFX(kInProgress);
    else SetTargetEffectGFX(kNoProgress);

    RaiseEvent(PveMissionChangeEvent{.progress = current, .target = target});
}

void GuardPVEController::SetTargetEffectGFX(ProgressEffect effect) {
    ReturnEffect();
    // The templates are numbered from 1.
    gfxObj = PooledObject(Format("PrefabManagement/High/GFX/Effect_Buff_energy{0}", effect + 1));
    if (!gfxObj) return;
    // The effect's place in the scene of this mode.
    gfxObj->GetTransform().SetPosition({8, 4.8f, 8});
    gfxObj->GetTransform().SetEulerAngles({-90, 90, 0});
    if (auto* control = gfxObj->GetComponent<EffectCtrl>()) control->Play();
}

void GuardPVEController::ReturnEffect() {
    if (auto* control = gfxObj ? gfxObj->GetComponent<EffectCtrl>() : nullptr) control->Pause();
    gfxObj = {};
}

void GuardPVEController::bindPlayerInfoView() {
    const SceneInfoComponent* scene = GetSceneInfo();
    if (!scene) return;
    const auto camp = scene->m_kCampActorEntityMap.find(GetPlayerCamp());
    const auto actors = camp == scene->m_kCampActorEntityMap.end() ? std::vector<EntityRef>() : camp->second;
    for (int64_t i = 0; i < std::ssize(m_View->m_kBluePlayerInfos); ++i) {
        const auto& cell = m_View->m_kBluePlayerInfos[i];
        const EntityRef actor = HudUtil::At(actors, i);
        HudUtil::Show(cell, static_cast<bool>(actor));
        // When the window is shown again, the actors already have their cells.
        const bool isAssigned = CellOf(actor.Get()) != nullptr;
        if (!cell || !actor || isAssigned) continue;
        cell->InitPlayerInfo(*actor, /*isSameSide=*/true);
        m_kActorInfoMap.emplace_back(actor, cell);
        setPlayerInfo(actor.Get());
    }
}

IngamePlayerInfoView* GuardPVEController::CellOf(const GameEntity* entity) const {
    for (const auto& [actor, cell] : m_kActorInfoMap) {
        if (entity && actor.Get() == entity) return cell.Get();
    }
    return nullptr;
}

void GuardPVEController::setPlayerInfo(const GameEntity* entity) {
    IngamePlayerInfoView* cell = CellOf(entity);
    if (!cell) return;
    if (const auto* actor = entity->GetComponent<ActorDataComponent>(); actor && cell->m_kTargetNumTxt) {
        cell->m_kTargetNumTxt->SetTextFormat("{0}", actor->score);
        cell->m_kTargetNumTxt->SetColor(cell->m_kTargetNum_BlueColor);
    }
    const bool isDead = IsDead(*entity);
    HudUtil::Show(cell->m_kDeathMask, isDead);
    if (isDead) cell->StartTimer(GetSceneInfo()->ReviveTime());
}

void GuardPVEController::OnHpChange(const HpChangeEvent& record) {
    const GameEntity* entity = FindEntity(record.actorIndex);
    const auto* actor = entity ? entity->actorDataComponent() : nullptr;
    if (!actor || actor->actorType != PbProtocol::EActorType_Door) return;

    // 0 in a gate's first event, which therefore never counts as damage.
    int32_t& lastHealth = mGateHealth[record.actorIndex];
    const bool isHurt = actor->curHp < lastHealth;
    lastHealth = actor->curHp;
    if (isHurt) ShowDoorBeHurt();
}

void GuardPVEController::ShowDoorBeHurt() {
    auto* phrase = GetSceneComponent<UsePhraseComponent>();
    constexpr double kMinSecondsBetween = 5;
    if (!phrase || !HudUtil::ResetIfElapsed(lastSendPhraseTime, kMinSecondsBetween)) return;
    phrase->SetData(
        {.phraseTblId = HudUtil::ConfigInt("doorBeHurtPhraseID"), .sendPlayerIndex = PVEUtil::PlayerIndex()});
}

REGISTER_COMPONENT(IngameGuardPVEView)

}  // namespace Quillory
