#pragma once

#include "battle/events/HudEvents.h"
#include "battle/events/RoundEvents.h"
#include "ui/hud/FightWindow.h"
#include "ui/hud/models/HudModels.h"
#include "ui/hud/views/IngameBaseView.h"

namespace Quillory {

enum class HUDUIChangableBtn : int32_t;
class BattleVoiceController;
class InteractiveController;
class WeaponController;

/// The main battle window. Takes the player, score, clock and weapon models and the player's rank score as its
/// arguments. Stays closed until the fight starts, except after a reconnect.
class IngameBaseWindow final : public FightWindow<IngameBaseView> {
public:
    IngameBaseWindow() : FightWindow(false) {}

    /// Makes the scripts inform the player that the connection was lost. The match clock stops when the player
    /// confirms.
    void _onLostConnectExit();
    void _sendExitSceneReq(bool send);

private:
    void SetUp(const ScriptValues& args) override;
    void Attach(const ScriptValues& args) override;
    void Tick(float) override { UpdateMusic(); }
    void OnCloseView() override;
    void AddControllers();

    void ShowControls();
    void HideControls();
    void OnRespawn(const EvtParam& event);
    void StopClock();
    void OnUIChange(const UIChangeByActionEvent& event);
    /// Called when an action shows or hides a button. `coolDown` is only used for the jet, `textKey` for the extra
    /// button.
    void UIChangeFromAction(HUDUIChangableBtn button, bool active, int32_t coolDown, const std::string& textKey);
    void ShowSkillCancel(bool visible);
    void ShowExtraButton(bool visible, const std::string& textKey);
    void ShowSkillButtons(bool visible);
    void ResetSkillLook(const EvtParam& event);
    void SetSkillDurationSliderActive(const EvtParam& event);
    void SetSkillDurationSlider(const EvtParam& event);
    void drawHeadTopIcon(const ChangeHeadTopTipsEvent& event);
    void SetFireLook(const EvtParam& event);
    void PlayMask(const EvtParam& event);
    void OnRushHour(const RushHourEvent& event);
    void UpdateMusic();

    HudModels mModels;
    InteractiveController* mButtons = nullptr;
    BattleVoiceController* mVoice = nullptr;
    WeaponController* mWeapon = nullptr;
    int32_t enemyVioceID = 0, friendVioceID = 0;
    /// Real time in seconds at which the faster music starts; 0 if none is scheduled.
    double startPlayFastBGMusic = 0;
    bool mShowsControlsAfterRespawn = false;
};

}  // namespace Quillory
