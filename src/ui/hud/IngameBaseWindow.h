#pragma once

#include "battle/events/HudEvents.h"
#include "battle/events/RoundEvents.h"
#include "ui/framework/windows/Window.h"
#include "ui/hud/common/DynamicObjects.h"
#include "ui/hud/models/HudModels.h"

namespace Quillory {

enum class HUDUIChangableBtn : int32_t;
class IngameBaseView;

/// The window through which the player fights. It is created with the models of the players, the scores, the clock and
/// the weapon, and with his rank score. Outside a reconnection it stays closed until the fight starts.
class IngameBaseWindow final : public Window {
public:
    struct Controllers;

    IngameBaseWindow();
    ~IngameBaseWindow() override;

    /// Has the scripts tell the player that the link is lost; his answer stops the clock.
    void _onLostConnectExit();
    void _sendExitSceneReq(bool send);

private:
    void OnCreateView(const ScriptValues& args) override;
    void OnShow(const ScriptValues& args) override;
    void Update(float deltaTime) override;
    void OnHide() override;
    void OnCloseView() override;
    void Listen();

    void TriggerAnimation();
    void PlayClosing();
    void StopClock();
    void ApplySavedLayout();
    void OnUIChange(const UIChangeByActionEvent& told);
    void UIChangeFromAction(HUDUIChangableBtn button, bool active, int32_t coolDown, const std::string& textKey);
    void ShowSkillCancel(bool shown);
    void ShowExtraButton(bool shown, const std::string& textKey);
    void ShowSkillButtons(bool shown);
    void ResetSkillLook(const EvtParam& told);
    void LoadToDynamic(const LoadToDynamicEvent& told);
    void FadeRestingStick(const Event& event);
    void SetSkillDurationSliderActive(const EvtParam& told);
    void SetSkillDurationSlider(const EvtParam& told);
    void drawHeadTopIcon(const ChangeHeadTopTipsEvent& told);
    void SetFireLook(const EvtParam& told);
    void PlayMask(const EvtParam& told);
    void OnRushHour(const RushHourEvent& told);
    void UpdateMusic();

    Ref<IngameBaseView> m_IngameView;
    /// They outlive the view, since one of them may be what closes the window.
    std::unique_ptr<Controllers> mControllers;
    HudModels mModels;
    DynamicObjects mDynamic;
    bool mAttached = false;
    int32_t enemyVioceID = 0, friendVioceID = 0;
    /// The real time at which the music gets faster; 0 for never.
    double startPlayFastBGMusic = 0;
    /// The room, from the opening on.
    int64_t sceneId = 0;
};

}  // namespace Quillory
