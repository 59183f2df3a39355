#include "ui/hud/IngameBaseWindow.h"

#include "battle/GameCoreUtil.h"
#include "battle/GameValues.h"
#include "battle/HUDUIChangableBtn.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/match/SceneInfoComponent.h"
#include "core/lua/LuaManager.h"
#include "engine/time/Time.h"
#include "net/NetManager.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Enums.h"
#include "protocol/pool/ProtoFactory.h"
#include "render/audio/AudioManager.h"
#include "ui/framework/helpers/ImageHelpers.h"
#include "ui/framework/windows/UIManager.h"
#include "ui/hud/IngameWindowSerializer.h"
#include "ui/hud/buttons/Controls.h"
#include "ui/hud/buttons/InteractiveController.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/device/DeviceInfoController.h"
#include "ui/hud/device/FrameReport.h"
#include "ui/hud/device/LinkDisplay.h"
#include "ui/hud/health/BloodController.h"
#include "ui/hud/health/HealthBars.h"
#include "ui/hud/phrases/BattleVoiceController.h"
#include "ui/hud/phrases/EmojiController.h"
#include "ui/hud/phrases/PhraseController.h"
#include "ui/hud/tips/BuffControllers.h"
#include "ui/hud/tips/CommonLockTipsController.h"
#include "ui/hud/tips/DirectionTipsController.h"
#include "ui/hud/tips/KillTipsController.h"
#include "ui/hud/weapon/WeaponController.h"

namespace Quillory {

struct IngameBaseWindow::Controllers {
    explicit Controllers(const HudModels& models)
        : killTips(models.players), weapon(models.weapon), bars(models.players) {}

    KillTipsController killTips;
    WeaponController weapon;
    InteractiveController interactive;
    PhraseController phrase;
    EmojiController emoji;
    DeviceInfoController deviceInfo;
    DirectionTipsController directionTips;
    ContinuousKillTipsController streaks;
    ChargeController charge;
    CowBattleBuffController banners;
    BloodController blood;
    BattleVoiceController voice;
    CommonLockTipsController lockTips;
    BuffController buffs;
    HealthBars bars;
    LinkDisplay link;

    /// Those that listen only while the window is shown.
    template <class Step>
    void EachShown(const Step& step) {
        Each(step, killTips, interactive, phrase, emoji, weapon, banners, blood, streaks, voice, lockTips, buffs, bars,
             link);
    }
};

IngameBaseWindow::IngameBaseWindow() = default;
IngameBaseWindow::~IngameBaseWindow() = default;

void IngameBaseWindow::OnCreateView(const ScriptValues& args) {
    mModels = {.time = HudUtil::ModelAt<TimeInfoModel>(args, 2),
               .score = nullptr,
               .players = HudUtil::ModelAt<PlayerDataModel>(args, 0),
               .weapon = HudUtil::ModelAt<WeaponModel>(args, 3)};
    IngameBaseView& view = need(gameObject()->GetComponent<IngameBaseView>(), "IngameBaseView");
    m_IngameView = &view;
    mControllers = std::make_unique<Controllers>(mModels);
    view.CreateView(*gameObject());
    Controllers& all = *mControllers;
    Each(CONTROLLER_STEP(CreateView(view)), all.killTips, all.interactive, all.phrase, all.emoji, all.deviceInfo,
         all.directionTips, all.weapon, all.streaks, all.charge, all.banners, all.blood, all.voice, all.lockTips,
         all.buffs, all.bars, all.link);

    if (!HudUtil::OfPlayer<ActorDataComponent>()) return;
    friendVioceID = HudUtil::ConfigInt("achivegoal_self");
    enemyVioceID = HudUtil::ConfigInt("achivegoal_enemy");
    all.voice.SetInit(false, Argument<int32_t>(args, 4));
}

void IngameBaseWindow::OnShow(const ScriptValues&) {
    if (!m_IngameView) return;
    OnHide();
    mAttached = true;
    mControllers->EachShown(CONTROLLER_STEP(OnShow()));
    if (!HudUtil::IsReconnect()) PlayClosing();
    HudUtil::ActivateJoystick(HudUtil::IsReconnect());
    ScheduleUpdate();
    Listen();
    ApplySavedLayout();
}

void IngameBaseWindow::Listen() {
    using Self = IngameBaseWindow;
    mEvents.Listen(Quillory_ECS_UI_Player_GameOver, Told<&Self::StopClock>(this));
    mEvents.Listen<&Self::OnUIChange>(this);
    mEvents.Listen<&Self::LoadToDynamic>(this);
    mEvents.Listen(Quillory_ECS_UI_OnTouchStart, Bind<&Self::FadeRestingStick>(this));
    mEvents.Listen(Quillory_ECS_UI_OnTouchUp, Bind<&Self::FadeRestingStick>(this));
    mEvents.Listen(Quillory_ECS_UI_SkillDurationSlider, Told<&Self::SetSkillDurationSliderActive>(this));
    mEvents.Listen(Quillory_ECS_UI_SkillDurationSliderUpdate, Told<&Self::SetSkillDurationSlider>(this));
    mEvents.Listen(Quillory_ECS_UI_TriggerAnimation, Told<&Self::TriggerAnimation>(this));
    mEvents.Listen(Quillory_ECS_UI_TriggerUIAnimationHide, Told<&Self::PlayClosing>(this));
    mEvents.Listen(Quillory_ECS_UI_ResetSkillBtnState, Told<&Self::ResetSkillLook>(this));
    mEvents.Listen<&Self::OnRushHour>(this);
    mEvents.Listen<&Self::drawHeadTopIcon>(this);
    mEvents.Listen(Quillory_ECS_UI_UserDefinedButtonOnSave, Told<&Self::ApplySavedLayout>(this));
    mEvents.Listen(Quillory_ECS_UI_FireButtonStateChange, Told<&Self::SetFireLook>(this));
    mEvents.Listen(Quillory_ECS_UI_TimeLineMaskAnim, Told<&Self::PlayMask>(this));
}

void IngameBaseWindow::Update(float) {
    Controllers& all = *mControllers;
    Each(CONTROLLER_STEP(Update()), all.killTips, all.interactive, all.phrase, all.emoji, all.weapon, all.directionTips,
         all.streaks, all.charge, all.banners, all.blood, all.voice, all.lockTips, all.buffs, all.link);
    UpdateMusic();
}

void IngameBaseWindow::OnHide() {
    if (!std::exchange(mAttached, false)) return;
    mControllers->EachShown(CONTROLLER_STEP(OnHide()));
    UnscheduleUpdate();
    mEvents.Clear();
}

void IngameBaseWindow::OnCloseView() {
    if (!m_IngameView) return;
    OnHide();
    Controllers& all = *mControllers;
    Each(CONTROLLER_STEP(CloseView()), all.killTips, all.interactive, all.phrase, all.emoji, all.deviceInfo,
         all.directionTips, all.weapon, all.streaks, all.charge, all.voice, all.lockTips);
    GameCoreUtil::Values().isShowFishCountDown = false;
    mDynamic.Clear();
    Each(CONTROLLER_STEP(OnDestroy()), all.killTips, all.weapon, all.interactive, all.phrase, all.emoji, all.deviceInfo,
         all.directionTips, all.streaks, all.charge, all.banners, all.lockTips);
    all.blood.CloseView();
    std::exchange(m_IngameView, nullptr)->DestroyView();
    mModels = {};
    SendFpsToServer(sceneId);
    const ScriptFunction sendPing = Runtime::State<IngameWindowSerializer::Scripts>().m_SnedPingToServer;
    sendPing();
}

void IngameBaseWindow::TriggerAnimation() {
    HudUtil::ActivateJoystick(true);
    if (m_IngameView->windowAnimation) m_IngameView->windowAnimation->PlayOpenAnimation();
    if (const SceneInfoComponent* scene = GameCoreUtil::GetSceneInfo()) sceneId = scene->roomID;
}

void IngameBaseWindow::PlayClosing() {
    if (m_IngameView->windowAnimation) m_IngameView->windowAnimation->PlayCloseAnimation();
}

void IngameBaseWindow::StopClock() {
    if (mModels.time) mModels.time->SetSceneRunning(false);
}

void IngameBaseWindow::ApplySavedLayout() {
    if (auto* windows = Manager::Get<UIManager>()) windows->SetWindowUserDefinedButton(*this);
}

void IngameBaseWindow::OnUIChange(const UIChangeByActionEvent& told) {
    UIChangeFromAction(told.button, told.isShown, told.coolDown, told.label);
}

void IngameBaseWindow::UIChangeFromAction(HUDUIChangableBtn button, bool active, int32_t coolDown,
                                          const std::string& textKey) {
    using enum HUDUIChangableBtn;
    using HudUtil::Show;
    const IngameBaseView& view = *m_IngameView;
    Controllers& all = *mControllers;
    switch (button) {
        case Jump: return Show(view.JumpBtn, active);
        case Fly: all.interactive.isTriggerFly = active; return ShowSkillCancel(active);
        case Jet:
            all.interactive._jetCDBtn.m_CoolDownTotalTime = static_cast<float>(coolDown);
            return Show(view.JetBtn, active);
        case Vehicle: return ShowSkillCancel(active);
        case ExtraBtn: return ShowExtraButton(active, textKey);
        case Fir:
            Show(view.FireButton, active);
            Show(view.thumbBtn, active);
            if (active) all.weapon.drawCurrentWeaponFirBtn();
            return;
        case Skill: return ShowSkillButtons(active);
        case Zoom: return active ? all.weapon.drawCurrentWeaponFirBtn() : Show(view.ZoomBtn, false);
        case Reload: return Show(view.ReloadBtn, active && WeaponController::HasReloadButton());
        case Setting: return Show(view.SettingBtn, active);
        case CancelFollow: return Show(view.btn_CancelFollow, active);
        case PauseBtn: return Show(view.PauseBtn, active);
        default: return;
    }
}

void IngameBaseWindow::ShowSkillCancel(bool shown) {
    SkillItemView* item = m_IngameView->WeaponSkillItem.Get();
    if (!item) return;
    item->ShowCancel(shown);
    if (!item->SkillCDBtn) return;
    if (shown) item->SkillCDBtn->AddState(SkillBtnState::Cancel);
    else item->SkillCDBtn->RemoveState(SkillBtnState::Cancel);
}

void IngameBaseWindow::ShowExtraButton(bool shown, const std::string& textKey) {
    const SkillItemView* item = m_IngameView->WeaponSkillItem.Get();
    if (!item) return;
    HudUtil::Show(item->ExtraSkillBtn, shown);
    if (textKey.empty()) return;
    if (const std::string text = HudUtil::Localize(textKey, "Ingame"); !text.empty())
        item->ExtraSkillBtnDesc.SetText(text);
}

void IngameBaseWindow::ShowSkillButtons(bool shown) {
    for (const auto& item : m_IngameView->SkillItems) {
        if (item && item->skillActionId != 0) HudUtil::Show(item->SkillBtn, shown);
    }
    HudUtil::Show(m_IngameView->CancelSkillButton, false);
}

void IngameBaseWindow::ResetSkillLook(const EvtParam& told) {
    const IngameBaseView& view = *m_IngameView;
    if (told.iParam == PbProtocol::ESkillSlotType_Weapon && view.WeaponSkillItem) view.WeaponSkillItem->ShowPlain();
    if (told.iParam == PbProtocol::ESkillSlotType_Expendable && view.ExpendableSkill) view.ExpendableSkill->ShowPlain();
}

void IngameBaseWindow::LoadToDynamic(const LoadToDynamicEvent& told) {
    const auto& holder = m_IngameView->fullEffectRoot;
    if (told.isShown) mDynamic.Show(told.path, holder ? &holder->GetTransform() : nullptr, told.animation == 1);
    else mDynamic.Hide(told.path, told.animation == 1);
}

void IngameBaseWindow::FadeRestingStick(const Event& event) {
    if (const auto& stick = m_IngameView->JoystickStatic)
        stick->SetAlpha(event.evtName == Quillory_ECS_UI_OnTouchUp ? 1 : 0);
}

void IngameBaseWindow::SetSkillDurationSliderActive(const EvtParam& told) {
    HudUtil::Show(m_IngameView->SkillDurationSlider, told.bParam);
}

void IngameBaseWindow::SetSkillDurationSlider(const EvtParam& told) {
    if (const auto& slider = m_IngameView->SkillDurationSlider) slider->SetValue(told.fParam);
}

void IngameBaseWindow::drawHeadTopIcon(const ChangeHeadTopTipsEvent& told) {
    Util::SetImageNativeSize(m_IngameView->Image_HeadTopIcon.Get(), told.imagePath, 1);
    HudUtil::Show(m_IngameView->Image_HeadTopIcon, told.isShown);
}

void IngameBaseWindow::SetFireLook(const EvtParam& told) {
    HudUtil::SetState(m_IngameView->Tag_LeftFire, told.bParam);
    HudUtil::SetState(m_IngameView->Tag_RightFire, told.bParam);
}

void IngameBaseWindow::PlayMask(const EvtParam& told) {
    const IngameBaseView& view = *m_IngameView;
    if (told.bParam) return HudUtil::Play(view.anim_TimeLineMaskOpen);
    if (view.anim_TimeLineMaskOpen) view.anim_TimeLineMaskOpen->Stop();
    HudUtil::Play(view.anim_TimeLineMaskClose);
}

void IngameBaseWindow::OnRushHour(const RushHourEvent& told) {
    constexpr double kVoiceSeconds = 2;
    const bool wasOn = std::exchange(GameCoreUtil::Values().isShowFishCountDown, told.isCounting);
    startPlayFastBGMusic = told.isCounting ? Time::RealtimeSinceStartup() + kVoiceSeconds : 0;
    auto* audio = Manager::Get<AudioManager>();
    if (!audio) return;
    if (told.isCounting) {
        const bool own = mModels.players && mModels.players->LocalPlayerCampId == told.camp;
        audio->StopMusic(false);
        audio->Play2DVoiceByClipID(own ? friendVioceID : enemyVioceID);
    } else if (wasOn) {
        audio->ChangeBgmSpeed(1);
        audio->RePlayMusic();
    }
}

void IngameBaseWindow::UpdateMusic() {
    if (startPlayFastBGMusic <= 0 || Time::RealtimeSinceStartup() <= startPlayFastBGMusic) return;
    startPlayFastBGMusic = 0;
    auto* audio = Manager::Get<AudioManager>();
    if (!audio) return;
    audio->ChangeBgmSpeed(static_cast<float>(HudUtil::ConfigInt("rush_hour_bgm_speed", 100)) / 100);
    audio->RePlayMusic();
}

void IngameBaseWindow::_onLostConnectExit() {
    const OwnedDelegate<void()> _lostConnectExit{this, [this] { _sendExitSceneReq(false); }};
    if (auto* lua = Manager::Get<LuaManager>())
        lua->CallFunction("NotifyPopup.Show", HudUtil::Localize("Lost_Connection_Battle_Tips", "Common"), ScriptValue(),
                          _lostConnectExit);
}

void IngameBaseWindow::_sendExitSceneReq(bool send) {
    if (send)
        NetManager::Instance().SendMessage(PbProtocol::MSGID_C2BATTLE_EXIT_ROOM_REQ,
                                           ProtoFactory::Get<PbProtocol::C2BattleExitRoomReq>(),
                                           PbProtocol::BattleService);
    StopClock();
}

REGISTER_WINDOW(IngameBaseWindow)

}  // namespace Quillory
