#pragma once

#include "ui/hud/buttons/Controls.h"
#include "ui/hud/buttons/CoolDownButton.h"
#include "ui/hud/buttons/FireInput.h"
#include "ui/hud/buttons/SkillButtons.h"

namespace Quillory {

struct ZoomChangeEvent;

/// Translates button presses into flags and action commands for the controlled entity. Doesn't send messages itself.
class InteractiveController final : public UIController<IngameBaseView> {
public:
    InteractiveController();

    bool isTriggerFly = false;
    CoolDownButton _throwCDbtn, _jetCDBtn;

    void OnHide() override;
    void OnDestroy() override;

private:
    static constexpr int32_t kJetAction = 95;
    static constexpr float kJetSeconds = 2, kThrowSeconds = 10;

    void SetUp() override;
    void Attach() override;
    void Tick() override;
    void _setPVELayout();

    void _onFireDown() { mFireButton.Press(); }
    /// Called when the fire button is released. While `mPressAgainPending` is true, the release comes from
    /// `PointerInput::PressAgain` and not from the player, so the weapon must not fire.
    void _onFireUp() { mFireButton.Release(!mPressAgainPending, mFireStick); }
    void OnRightTouchStart() { mFireStick.Press(); }
    void OnRightTouchUp() {
        mFireStick.Release(!mPressAgainPending && m_View->RightJoystick->Activated(), mFireButton);
    }
    void _onJump() { HudUtil::PressJump(); }
    void _onReload();
    void _onZoomStart();
    void _onSettings() { HudUtil::PressSettings(); }
    void _onCancelFollow(SceneObject& pressed);

    void _onThrowStart();
    void _onThrowEnd();
    void DrawThrow(float left);
    void DrawThrowReady();
    void _onJet();
    void DrawJet(float left);
    void OnJetReady();

    void OnStart() { mPressAgainPending = true; }
    void OnZoomChange(const ZoomChangeEvent& event);
    void OnRecover(const EvtParam& event);

    SkillButtons mSkills;
    /// Set when the fight starts. Makes the next `Tick` press the fire controls again if the player is already touching
    /// them.
    bool mPressAgainPending = false;
    FireInput mFireButton{FireInput::Kind::Button}, mFireStick{FireInput::Kind::Stick};
};

}  // namespace Quillory
