#include "ui/hud/guide/IngameGuideWindow.h"

#include "battle/BattleWorld.h"
#include "battle/HUDUIChangableBtn.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/events/HealthEvents.h"
#include "battle/events/HudEvents.h"
#include "battle/movement/input/InputComponent.h"
#include "core/events/RaiseEvent.h"
#include "core/tasks/SchedularManager.h"
#include "engine/scene/ComponentClass.h"
#include "net/NetManager.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/profile/TableValues.h"
#include "render/audio/AudioManager.h"
#include "ui/framework/visibility/Visibility.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/guide/GuideController.h"
#include "ui/hud/guide/Guide_InteractiveController.h"
#include "ui/hud/models/PlayerDataModel.h"
#include "ui/hud/models/TimeInfoModel.h"

namespace Quillory {

using namespace PbProtocol;

namespace {

void ActivateJoystick(bool on) {
    const GameEntity* player = GameCoreUtil::LocalPlayer();
    if (player && player->inputComponent()) player->inputComponent()->ActivateJoystick(on);
}

void PlayBGM() {
    constexpr int32_t kGuideModeRow = 13;
    const GameModeInfosData* mode = Tables().GetGameModeInfosDataByID(kGuideModeRow);
    AudioManager* audio = AudioManager::sharedInstance();
    if (!mode || !audio) return;
    const std::span<const int32_t> music = ValuesOf(mode->musicID);
    if (!music.empty() && music.front() != 0) audio->PlayMusicByClipID(music.front());
}

/// 1 when it was shown before, -1 when it was not.
int32_t SwitchButton(const Ref<SceneObject>& button, bool active) {
    if (!button) return 0;
    const bool before = button->ActiveSelf();
    Util::SetActiveExt(button.Get(), active);
    return before ? 1 : -1;
}

}  // namespace

void IngameGuideWindow::OnCreateView(const ScriptValues& args) {
    m_PlayerDataModel = HudUtil::ModelAt<PlayerDataModel>(args, 0);
    m_TimeInfoModel = HudUtil::ModelAt<TimeInfoModel>(args, 1);
    m_IngameGuideView = &need(gameObject()->GetComponent<IngameGuideView>(), "IngameGuideView");

    auto buttons = std::make_unique<Guide_InteractiveController>();
    m_InteractiveController = buttons.get();
    mControllers.push_back(MakeGuideKillRecordController(m_PlayerDataModel));
    mControllers.push_back(std::move(buttons));
    mControllers.push_back(MakeGuideDirTipsController());
    mControllers.push_back(std::make_unique<GuideController>());
    mControllers.push_back(MakeGuideDropEntityController(m_PlayerDataModel, m_TimeInfoModel));
    mControllers.push_back(MakeGuideBloodController());
    mControllers.push_back(MakeGuideShootController());
    m_IngameGuideView->CreateView(*gameObject());
    for (const auto& controller : mControllers) controller->CreateView(*m_IngameGuideView);

    const GameEntity* player = GameCoreUtil::LocalPlayer();
    const ActorDataComponent* data = player ? player->actorDataComponent() : nullptr;
    if (!data) return;
    UpdateHpBar(data->maxHp, data->curHp);
    RaiseEvent(Quillory_ECS_UI_Hide_CorssHair);
    ActivateJoystick(false);
}

void IngameGuideWindow::OnShow(const ScriptValues&) {
    if (!m_IngameGuideView) return;
    // A show may come to a window that is shown.
    UnscheduleUpdate();
    for (const auto& controller : mControllers) controller->OnShow();
    ScheduleUpdate();
    for (const EventDefine event :
         {Quillory_ECS_UI_Player_GameOver, Quillory_ECS_UI_UIChangeByAction, Quillory_ECS_UI_HpChange,
          Quillory_ECS_UI_LoadToDynamic, Quillory_ECS_UI_OnTouchStart, Quillory_ECS_UI_OnTouchUp,
          Quillory_ECS_UI_PlayerContinuousKilling, Quillory_ECS_UI_SkillDurationSlider,
          Quillory_ECS_UI_SkillDurationSliderUpdate, Quillory_ECS_UI_WeaponRemainRefresh, Quillory_ECS_UI_Reload}) {
        mEvents.Listen(event, Bind<&IngameGuideWindow::OnEventHandler>(this));
    }
    auto* scheduler = Manager::Get<SchedularManager>();
    if (!scheduler || m_schedule) return;
    m_schedule = scheduler->AddSchedule(Bind<&IngameGuideWindow::ShowCorssHair>(this), 0,
                                        m_IngameGuideView->CorssHairDelayTime, 1);
}

void IngameGuideWindow::ShowCorssHair(float) {
    m_schedule = nullptr;
    RaiseEvent(Quillory_ECS_UI_TriggerAnimation);
    RaiseEvent(Quillory_ECS_UI_Hide_CorssHair, [](EvtParam& param) { param.bParam = false; });
    if (m_IngameGuideView && m_IngameGuideView->ViewAnimation) m_IngameGuideView->ViewAnimation->PlayOpenAnimation();
    ActivateJoystick(true);
}

void IngameGuideWindow::OnHide() {
    UnscheduleUpdate();
    RaiseEvent(Quillory_ECS_UI_Hide_CorssHair);
    mEvents.Clear();
    auto* scheduler = Manager::Get<SchedularManager>();
    if (const auto pending = std::exchange(m_schedule, nullptr); pending && scheduler)
        scheduler->RemoveSchedule(pending);
}

// The controllers go with the window, at the end of the frame: one of them may be what closes it.
void IngameGuideWindow::OnCloseView() {
    for (const auto& controller : mControllers) controller->CloseView();
    mEffects.Clear();
    for (const auto& controller : mControllers) controller->OnDestroy();
    if (m_IngameGuideView) m_IngameGuideView->DestroyView();
    m_IngameGuideView = nullptr;
}

void IngameGuideWindow::Update(float deltaTime) {
    for (const auto& controller : mControllers) {
        if (m_IngameGuideView) controller->Update();
    }
    if (!m_IngameGuideView) return;
    if (m_ContinuousShow && (m_ContinuousKillTime += deltaTime) >= m_ContinuousKillCountTotalTime) {
        HudUtil::Show(m_IngameGuideView->ContinuousKillTips, false);
        m_ContinuousShow = false;
        m_ContinuousKillTime = 0;
    }
    if (!std::exchange(m_bPlayBGM, true)) PlayBGM();
    StartReloadCD(deltaTime);
}

void IngameGuideWindow::StartReloadCD(float deltaTime) {
    if (leftReloadTime <= 0) return;
    const IngameGuideView& view = *m_IngameGuideView;
    leftReloadTime -= deltaTime;
    const bool runs = leftReloadTime > 0;
    HudUtil::Fill(view.RemainCountMask, 1);
    HudUtil::Fill(view.ReloadCDImage, runs ? HudUtil::Ratio(totalReloadTime - leftReloadTime, totalReloadTime) : 0);
    if (view.ReloadCDTime) view.ReloadCDTime->SetTextFormat(runs ? "{0:f1}S" : "", leftReloadTime);
}

void IngameGuideWindow::OnEventHandler(const Event& event) {
    if (!m_IngameGuideView) return;
    const IngameGuideView& view = *m_IngameGuideView;
    const EvtParam& param = ParamOf(event);
    switch (event.evtName) {
        case Quillory_ECS_UI_UIChangeByAction: {
            const auto told = ReadEvent<UIChangeByActionEvent>(param);
            UIChangeFromAction(static_cast<int32_t>(told.button), told.isShown);
            break;
        }
        case Quillory_ECS_UI_Player_GameOver:
            if (view.ViewAnimation) view.ViewAnimation->PlayCloseAnimation();
            _sendExitSceneReq(false);
            SaveGuidePass();
            break;
        case Quillory_ECS_UI_WeaponRemainRefresh:
            if (view.RemainCount) view.RemainCount->SetTextFormat("{0}/{1}", param.iParam, param.iParam2);
            HudUtil::Fill(view.RemainCountMask,
                          HudUtil::Ratio(static_cast<double>(param.iParam2) - param.iParam, param.iParam2));
            break;
        case Quillory_ECS_UI_HpChange:
            if (const auto told = ReadEvent<HpChangeEvent>(param);
                m_PlayerDataModel && told.actorIndex == m_PlayerDataModel->LocalPlayerIndex) {
                UpdateHpBar(told.max, told.now);
            }
            break;
        case Quillory_ECS_UI_LoadToDynamic:
            if (const auto told = ReadEvent<LoadToDynamicEvent>(param); told.isShown) {
                mEffects.Show(told.path, view.fullEffectRoot.Get(), false);
            } else {
                mEffects.Hide(told.path, false);
            }
            break;
        case Quillory_ECS_UI_OnTouchStart: HudUtil::Show(view.JoystickStatic, false); break;
        case Quillory_ECS_UI_OnTouchUp: HudUtil::Show(view.JoystickStatic, true); break;
        case Quillory_ECS_UI_PlayerContinuousKilling: ShowContinuousKill(param.iParam); break;
        case Quillory_ECS_UI_SkillDurationSlider: HudUtil::Show(view.SkillDurationSlider, param.bParam); break;
        case Quillory_ECS_UI_SkillDurationSliderUpdate:
            if (view.SkillDurationSlider) view.SkillDurationSlider->SetValue(param.fParam);
            break;
        case Quillory_ECS_UI_Reload: totalReloadTime = leftReloadTime = param.fParam; break;
    }
}

void IngameGuideWindow::UpdateHpBar(int32_t max, int32_t now) const {
    HudUtil::Fill(m_IngameGuideView->PlayerHpBarImage, HudUtil::Ratio(now, max));
    if (m_IngameGuideView->PlayerHpBarText) m_IngameGuideView->PlayerHpBarText->SetTextFormat("{0}/{1}", now, max);
}

void IngameGuideWindow::ShowContinuousKill(int32_t count) {
    if (count < 1) return;
    HudUtil::Show(m_IngameGuideView->ContinuousKillTips, true);
    if (m_IngameGuideView->ContinuousKillNum) m_IngameGuideView->ContinuousKillNum->SetTextFormat("{0}", count);
    m_ContinuousShow = true;
}

int32_t IngameGuideWindow::UIChangeFromAction(int32_t btn, bool active) {
    if (!m_IngameGuideView) return 0;
    const IngameGuideView& view = *m_IngameGuideView;
    const auto showCancel = [&] {
        HudUtil::Show(view.SkillBtnIcon2, !active);
        return SwitchButton(view.Skill_Fly_Cancel, active);
    };
    switch (static_cast<HUDUIChangableBtn>(btn)) {
        case HUDUIChangableBtn::Jump: return SwitchButton(view.JumpBtn, active);
        case HUDUIChangableBtn::Fly:
            showCancel();
            return std::exchange(m_InteractiveController->isTriggerFly, active) ? 1 : -1;
        case HUDUIChangableBtn::Vehicle: return showCancel();
        case HUDUIChangableBtn::ExtraBtn: return SwitchButton(view.Skill_Transfer, active);
        case HUDUIChangableBtn::Fir: return SwitchButton(view.FireBtn, active);
        case HUDUIChangableBtn::Skill: return SwitchButton(view.SkillBtn, active);
        case HUDUIChangableBtn::Zoom: return SwitchButton(view.ZoomBtn, active);
        default: return 0;
    }
}

void IngameGuideWindow::_sendExitSceneReq(bool isReq) {
    if (isReq) {
        NetManager::Instance().SendMessage(MSGID_C2BATTLE_EXIT_ROOM_REQ, ProtoFactory::Get<C2BattleExitRoomReq>(),
                                           BattleService);
    }
    if (m_TimeInfoModel) m_TimeInfoModel->SetSceneRunning(false);
}

REGISTER_WINDOW(IngameGuideWindow)
REGISTER_COMPONENT(IngameGuideView)
REGISTER_COMPONENT(ShootGuideView)

}  // namespace Quillory
