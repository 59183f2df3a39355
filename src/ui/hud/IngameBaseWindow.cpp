#include "ui/hud/IngameBaseWindow.h"

#include "battle/ActorHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/GameValues.h"
#include "battle/HUDUIChangableBtn.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "core/lua/LuaManager.h"
#include "engine/time/Time.h"
#include "engine/ui/RectTransform.h"
#include "protocol/messages/Enums.h"
#include "render/audio/AudioManager.h"
#include "ui/framework/helpers/ImageHelpers.h"
#include "ui/hud/BattleExit.h"
#include "ui/hud/buttons/InteractiveController.h"
#include "ui/hud/common/EventReactions.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Playback.h"
#include "ui/hud/common/Widgets.h"
#include "ui/hud/device/DeviceInfoController.h"
#include "ui/hud/device/PingAndFpsDisplay.h"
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

namespace {

/// The window's arguments, in the order in which scripts pass them. The window doesn't use the scores.
enum ArgumentIndex : size_t { kPlayers, kScores, kClock, kWeapon, kRankScore };

}  // namespace

void IngameBaseWindow::SetUp(const ScriptValues& args) {
    mModels = {.time = HudUtil::ModelAt<TimeInfoModel>(args, kClock),
               .score = nullptr,
               .players = HudUtil::ModelAt<PlayerDataModel>(args, kPlayers),
               .weapon = HudUtil::ModelAt<WeaponModel>(args, kWeapon)};
    AddControllers();
    if (!GetPlayerComponent<ActorDataComponent>()) return;
    friendVioceID = HudUtil::ConfigInt("achivegoal_self");
    enemyVioceID = HudUtil::ConfigInt("achivegoal_enemy");
    mVoice->SetInit(/*voiceMode=*/false, Argument<int32_t>(args, kRankScore));
}

/// Creates the controllers. In each step, such as `kShow`, the window calls them in the order in which they are added
/// here, except those that `Exclude` leaves out of this step, or that `MoveAfter` has moved. Keep this order:
/// controllers start listening in it, so it also decides which of them handles an event first.
void IngameBaseWindow::AddControllers() {
    using enum ControllerList::Step;
    const auto& killTips = AddController<KillTipsController>(mModels.players);
    mButtons = &AddController<InteractiveController>();
    AddController<PhraseController>();
    AddController<EmojiController>();
    mControllers.Exclude(AddController<DeviceInfoController>(), {kShow, kUpdate});
    auto& directions = mControllers.Exclude(AddController<DirectionTipsController>(), {kShow});
    mWeapon = &AddController<WeaponController>(mModels.weapon);
    auto& streaks = AddController<ContinuousKillTipsController>();
    mControllers.Exclude(AddController<ChargeController>(), {kShow});
    mControllers.Exclude(AddController<CowBattleBuffController>(), {kClose});
    auto& blood = mControllers.Exclude(AddController<BloodController>(), {kDestroy});
    mVoice = &mControllers.Exclude(AddController<BattleVoiceController>(), {kDestroy});
    const auto& lockTips = AddController<CommonLockTipsController>();
    mControllers.Exclude(AddController<BuffController>(), {kClose, kDestroy});
    mControllers.Exclude(AddController<HealthBars>(mModels.players), {kUpdate, kClose, kDestroy});
    mControllers.Exclude(AddController<PingAndFpsDisplay>(), {kClose, kDestroy});

    mControllers.MoveAfter(kShow, streaks, blood);
    mControllers.MoveAfter(kUpdate, directions, *mWeapon);
    mControllers.MoveAfter(kClose, blood, lockTips);
    mControllers.MoveAfter(kDestroy, *mWeapon, killTips);
}

// Called each time the window is shown. Its content only appears when the fight starts.
void IngameBaseWindow::Attach(const ScriptValues& args) {
    using Self = IngameBaseWindow;
    FightWindow::Attach(args);
    HudUtil::CloseBeforeFight(m_View->windowAnimation);
    mEvents.Listen(Quillory_ECS_UI_TriggerAnimation, Bind<&Self::ShowControls>(this));
    mEvents.Listen(Quillory_ECS_UI_TriggerUIAnimationHide, Bind<&Self::HideControls>(this));
    mEvents.Listen(Quillory_ECS_UI_Player_Recover, Bind<&Self::OnRespawn>(this));
    // Skills and other actions can show objects here.
    if (const auto& holder = m_View->fullEffectRoot) {
        mDynamicObjects.Listen(mEvents, &holder->GetTransform(), /*animates=*/true);
    }
    mEvents.Listen(Quillory_ECS_UI_Player_GameOver, Bind<&Self::StopClock>(this));
    mEvents.Listen(Quillory_ECS_UI_UIChangeByAction, Bind<&Self::OnUIChange>(this));
    mEvents.Listen(Quillory_ECS_UI_SkillDurationSlider, Bind<&Self::SetSkillDurationSliderActive>(this));
    mEvents.Listen(Quillory_ECS_UI_SkillDurationSliderUpdate, Bind<&Self::SetSkillDurationSlider>(this));
    mEvents.Listen(Quillory_ECS_UI_ResetSkillBtnState, Bind<&Self::ResetSkillLook>(this));
    mEvents.Listen(Quillory_ECS_UI_RushHour, Bind<&Self::OnRushHour>(this));
    mEvents.Listen(Quillory_ECS_UI_ChangeHeadTopTips, Bind<&Self::drawHeadTopIcon>(this));
    mEvents.Listen(Quillory_ECS_UI_FireButtonStateChange, Bind<&Self::SetFireLook>(this));
    mEvents.Listen(Quillory_ECS_UI_TimeLineMaskAnim, Bind<&Self::PlayMask>(this));
}

/// Called when the fight or a round starts. If the player is dead, for example because they died before they restarted
/// the game, the controls appear after the respawn.
void IngameBaseWindow::ShowControls() {
    const GameEntity* player = LocalPlayer();
    mShowsControlsAfterRespawn = player && IsDead(*player);
    if (!mShowsControlsAfterRespawn) HudUtil::PlayOpenAnimation(m_View->windowAnimation);
}

/// Called before the fight and between the rounds.
void IngameBaseWindow::HideControls() {
    mShowsControlsAfterRespawn = false;
    HudUtil::PlayCloseAnimation(m_View->windowAnimation);
}

void IngameBaseWindow::OnRespawn(const EvtParam& event) {
    if (mShowsControlsAfterRespawn && IsLocalPlayer(event.eParam)) ShowControls();
}

void IngameBaseWindow::OnCloseView() {
    BattleValues().isShowFishCountDown = false;
    FightWindow::OnCloseView();
    mModels = {};
}

void IngameBaseWindow::StopClock() {
    if (mModels.time) mModels.time->SetSceneRunning(false);
}

void IngameBaseWindow::OnUIChange(const UIChangeByActionEvent& event) {
    UIChangeFromAction(event.button, event.isShown, event.coolDown, event.label);
}

void IngameBaseWindow::UIChangeFromAction(HUDUIChangableBtn button, bool active, int32_t coolDown,
                                          const std::string& textKey) {
    using enum HUDUIChangableBtn;
    using HudUtil::Show;
    const IngameBaseView& view = *m_View;
    switch (button) {
        case Jump: return Show(view.JumpBtn, active);
        // While the player is flying or in a vehicle, the skill button ends this.
        case Fly: mButtons->isTriggerFly = active; return ShowSkillCancel(active);
        case Jet:
            mButtons->_jetCDBtn.m_CoolDownTotalTime = static_cast<float>(coolDown);
            return Show(view.JetBtn, active);
        case Vehicle: return ShowSkillCancel(active);
        case ExtraBtn: return ShowExtraButton(active, textKey);
        case Fir:
            Show(view.FireButton, active);
            Show(view.thumbBtn, active);
            if (active) mWeapon->drawCurrentWeaponFirBtn();
            return;
        case Skill: return ShowSkillButtons(active);
        // Despite its name, `drawCurrentWeaponFirBtn` shows the zoom button, but only if the weapon has a scope.
        case Zoom: return active ? mWeapon->drawCurrentWeaponFirBtn() : Show(view.ZoomBtn, false);
        case Reload: return Show(view.ReloadBtn, active && WeaponController::HasReloadButton());
        case Setting: return Show(view.SettingBtn, active);
        case CancelFollow: return Show(view.btn_CancelFollow, active);
        case PauseBtn: return Show(view.PauseBtn, active);
        default: return;
    }
}

void IngameBaseWindow::ShowSkillCancel(bool visible) {
    SkillItemView* item = m_View->WeaponSkillItem.Get();
    if (!item) return;
    item->ShowCancel(visible);
    if (!item->SkillCDBtn) return;
    if (visible) item->SkillCDBtn->AddState(SkillBtnState::Cancel);
    else item->SkillCDBtn->RemoveState(SkillBtnState::Cancel);
}

void IngameBaseWindow::ShowExtraButton(bool visible, const std::string& textKey) {
    const SkillItemView* item = m_View->WeaponSkillItem.Get();
    if (!item) return;
    HudUtil::Show(item->ExtraSkillBtn, visible);
    if (textKey.empty()) return;
    if (const std::string text = HudUtil::Localize(textKey, "Ingame"); !text.empty())
        item->ExtraSkillBtnDesc.SetText(text);
}

void IngameBaseWindow::ShowSkillButtons(bool visible) {
    for (const auto& item : m_View->SkillItems) {
        if (item && item->skillActionId != 0) HudUtil::Show(item->SkillBtn, visible);
    }
    HudUtil::Show(m_View->CancelSkillButton, false);
}

void IngameBaseWindow::ResetSkillLook(const EvtParam& event) {
    const IngameBaseView& view = *m_View;
    if (event.iParam == PbProtocol::ESkillSlotType_Weapon && view.WeaponSkillItem) view.WeaponSkillItem->ShowPlain();
    if (event.iParam == PbProtocol::ESkillSlotType_Expendable && view.ExpendableSkill)
        view.ExpendableSkill->ShowPlain();
}

void IngameBaseWindow::SetSkillDurationSliderActive(const EvtParam& event) {
    HudUtil::Show(m_View->SkillDurationSlider, event.bParam);
}

void IngameBaseWindow::SetSkillDurationSlider(const EvtParam& event) {
    if (const auto& slider = m_View->SkillDurationSlider) slider->SetValue(event.fParam);
}

void IngameBaseWindow::drawHeadTopIcon(const ChangeHeadTopTipsEvent& event) {
    SetImageNativeSize(m_View->Image_HeadTopIcon.Get(), event.imagePath, 1);
    HudUtil::Show(m_View->Image_HeadTopIcon, event.isShown);
}

void IngameBaseWindow::SetFireLook(const EvtParam& event) {
    HudUtil::SetState(m_View->Tag_LeftFire, event.bParam);
    HudUtil::SetState(m_View->Tag_RightFire, event.bParam);
}

void IngameBaseWindow::PlayMask(const EvtParam& event) {
    const IngameBaseView& view = *m_View;
    if (event.bParam) return HudUtil::Play(view.anim_TimeLineMaskOpen);
    if (view.anim_TimeLineMaskOpen) view.anim_TimeLineMaskOpen->Stop();
    HudUtil::Play(view.anim_TimeLineMaskClose);
}

/// Called when a camp has reached the winning score (`isCounting`), and when it has lost it again. The camp wins if it
/// holds the score until a countdown ends. During this countdown, the music plays faster.
void IngameBaseWindow::OnRushHour(const RushHourEvent& event) {
    const bool wasCounting = BattleValues().isShowFishCountDown;
    BattleValues().isShowFishCountDown = event.isCounting;

    // First, a voice announces the countdown. `UpdateMusic` starts the faster music after it.
    constexpr double kVoiceSeconds = 2;
    startPlayFastBGMusic = event.isCounting ? Time::RealtimeSinceStartup() + kVoiceSeconds : 0;
    auto* audio = Manager::Get<AudioManager>();
    if (!audio) return;
    if (event.isCounting) {
        const bool isOwnCamp = mModels.players && mModels.players->LocalPlayerCampId == event.camp;
        // Stop the track until then. The map's ambience continues.
        audio->StopMusic(/*isStopSceneMusic=*/false);
        audio->Play2DVoiceByClipID(isOwnCamp ? friendVioceID : enemyVioceID);
    } else if (wasCounting) {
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
    const OwnedDelegate<void()> _lostConnectExit{this, [this] { _sendExitSceneReq(/*send=*/false); }};
    if (auto* lua = Manager::Get<LuaManager>())
        lua->CallFunction("NotifyPopup.Show", HudUtil::Localize("Lost_Connection_Battle_Tips", "Common"), ScriptValue(),
                          _lostConnectExit);
}

void IngameBaseWindow::_sendExitSceneReq(bool send) {
    if (send) SendExitRoom();
    StopClock();
}

REGISTER_WINDOW(IngameBaseWindow)

}  // namespace Quillory
