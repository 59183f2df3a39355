#include "ui/hud/buttons/InteractiveController.h"

#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/events/WeaponEvents.h"
#include "battle/match/royale/BattleRoyaleFollowComponent.h"
#include "battle/weapons/WeaponComponent.h"
#include "battle/weapons/WeaponZoomComponent.h"
#include "engine/ui/pointer/PointerInput.h"
#include "protocol/messages/Enums.h"
#include "ui/framework/visibility/Visibility.h"
#include "ui/hud/buttons/Controls.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Widgets.h"

namespace Quillory {

namespace {

/// Closes the open menus. Returns the entity that the player controls, or null if it can't be controlled at the moment.
GameEntity* BeginPress() {
    HudUtil::CloseMenus();
    GameEntity* entity = HudUtil::ControlledEntity();
    return HudUtil::IsControllable(entity) ? entity : nullptr;
}

}  // namespace

InteractiveController::InteractiveController()
    : _throwCDbtn(nullptr, Bind<&InteractiveController::DrawThrow>(this),
                  Bind<&InteractiveController::DrawThrowReady>(this)),
      _jetCDBtn(nullptr, Bind<&InteractiveController::DrawJet>(this), Bind<&InteractiveController::OnJetReady>(this)) {}

// Called when the window is created. Shows all buttons without a cooldown, and connects the fire stick.
void InteractiveController::SetUp() {
    IngameBaseView& view = *m_View;
    mSkills.CreateView(view);
    DrawJet(/*left=*/0);
    if (view.Throw_CD) view.Throw_CD->Init();
    DrawThrow(/*left=*/0);
    if (MyJoystick* stick = view.RightJoystick.Get()) {
        mPersistentWidgets.Add(*stick, stick->onTouchStart, Bind<&InteractiveController::OnRightTouchStart>(this));
        mPersistentWidgets.Add(*stick, stick->onTouchUp, Bind<&InteractiveController::OnRightTouchUp>(this));
    }
    if (IsPveBattle()) _setPVELayout();
    else HudUtil::Show(view.PauseBtn, false);
}

void InteractiveController::_setPVELayout() {
    HudUtil::Show(m_View->skillRoot, false);
    HudUtil::Show(m_View->RightJoystick, false);
    HudUtil::Show(m_View->FireButton, false);
    HudUtil::Show(m_View->emojiRoot, false);
}

// Called each time the window is shown. Connects the buttons.
void InteractiveController::Attach() {
    using Self = InteractiveController;
    const IngameBaseView& view = *m_View;
    mWidgets.OnClick(view.JetBtn, Bind<&Self::_onJet>(this));
    mWidgets.OnClick(view.SettingBtn, Bind<&Self::_onSettings>(this));
    mWidgets.OnClick(view.JumpBtn, Bind<&Self::_onJump>(this));
    mWidgets.OnClick(view.ReloadBtn, Bind<&Self::_onReload>(this));
    mWidgets.OnDown(view.ThrowBtn, Bind<&Self::_onThrowStart>(this));
    mWidgets.OnUp(view.ThrowBtn, Bind<&Self::_onThrowEnd>(this));
    mWidgets.OnDown(view.FireButton, Bind<&Self::_onFireDown>(this));
    mWidgets.OnUp(view.FireButton, Bind<&Self::_onFireUp>(this));
    mWidgets.OnClick(view.ZoomBtn, Bind<&Self::_onZoomStart>(this));
    mWidgets.OnClick(view.btn_CancelFollow, Bind<&Self::_onCancelFollow>(this));
    mSkills.OnShow();
    mEvents.Listen(Quillory_ECS_UI_Player_Recover, Bind<&Self::OnRecover>(this));
    mEvents.Listen(Quillory_ECS_UI_ZoomChange, Bind<&Self::OnZoomChange>(this));
    mEvents.Listen(Quillory_ECS_UI_TriggerAnimation, Bind<&Self::OnStart>(this));
}

void InteractiveController::OnHide() {
    mFireButton.ReleaseTrigger();
    mFireStick.ReleaseTrigger();
    mSkills.OnHide();
    UIController::OnHide();
}

void InteractiveController::OnDestroy() {
    mSkills.OnDestroy();
    UIController::OnDestroy();
}

void InteractiveController::Tick() {
    if (!IsGameProcessing()) return;
    // The player may already be touching the fire controls when the fight starts. Treat this as a new press.
    if (mPressAgainPending && m_View->FireButton) PointerInput::PressAgain(*m_View->FireButton);
    if (mPressAgainPending && m_View->RightJoystick) PointerInput::PressAgain(m_View->RightJoystick->Object());
    mPressAgainPending = false;
    mSkills.Update();
    _throwCDbtn.Update();
    _jetCDBtn.Update();
}

void InteractiveController::_onReload() {
    if (HudUtil::PressReload()) HudUtil::Fill(m_View->RemainCountMask, 1);
}

void InteractiveController::_onZoomStart() {
    const GameEntity* entity = BeginPress();
    if (auto* zoom = entity ? entity->GetComponent<WeaponZoomComponent>() : nullptr)
        zoom->SetIsTriggerZoom(!zoom->IsTriggerZoom());
}

void InteractiveController::_onCancelFollow(SceneObject& pressed) {
    HudUtil::CloseMenus();
    const GameEntity* entity = HudUtil::ControlledEntity();
    auto* follow = entity ? entity->GetComponent<BattleRoyaleFollowComponent>() : nullptr;
    if (!follow) return;
    pressed.SetActive(false);
    follow->SetFollowIndex(0);
}

void InteractiveController::_onThrowStart() {
    const GameEntity* entity = BeginPress();
    if (!entity || _throwCDbtn.IsCD()) return;
    if (auto* zoom = entity->GetComponent<WeaponZoomComponent>()) zoom->SetIsTriggerZoom(false);
    if (auto* weapon = entity->GetComponent<WeaponComponent>()) weapon->isTrigger = false;
}

void InteractiveController::_onThrowEnd() {
    if (!HudUtil::IsControllable(LocalPlayer())) return;
    _throwCDbtn.StartCD(kThrowSeconds);
    if (m_View->Throw_CD) m_View->Throw_CD->StartCD();
    DrawThrow(1);
}

void InteractiveController::DrawThrow(float left) {
    if (m_View->Throw_CD) m_View->Throw_CD->SetPercent(1 - left);
}

void InteractiveController::DrawThrowReady() {
    if (m_View->Throw_CD) m_View->Throw_CD->EndCD();
    DrawThrow(0);
}

void InteractiveController::_onJet() {
    HudUtil::CloseMenus();
    GameEntity* player = LocalPlayer();
    if (_jetCDBtn.IsCD() || !player) return;
    HudUtil::addSkillRequest(*player, kJetAction, false);
    _jetCDBtn.StartCD(kJetSeconds);
    DrawJet(1);
}

void InteractiveController::DrawJet(float left) {
    HudUtil::Show(m_View->JetBtnCoverBG, left > 0);
    HudUtil::Fill(m_View->JetBtnCover, left);
}

void InteractiveController::OnJetReady() {
    DrawJet(0);
    if (m_View->JetBtnEndDoTween) m_View->JetBtnEndDoTween->Play();
}

void InteractiveController::OnZoomChange(const ZoomChangeEvent& event) {
    if (const auto& slider = m_View->SkillDurationSlider) HudUtil::ShowByMoving(&slider->Object(), !event.isZooming);
    HudUtil::ShowByMoving(m_View->ReloadBtn, !event.isZooming);
}

void InteractiveController::OnRecover(const EvtParam& event) {
    if (!IsLocalPlayer(event.eParam)) return;
    _throwCDbtn.ResetCD();
    _jetCDBtn.ResetCD();
    DrawThrowReady();
    DrawJet(0);
    HudUtil::Show(m_View->MeleeChargeSlider, false);
}

}  // namespace Quillory
