#pragma once

#include "ui/hud/common/DynamicObjects.h"
#include "ui/hud/common/HostWindow.h"
#include "ui/hud/guide/GuideControllers.h"

namespace Quillory {

class Guide_InteractiveController;
class Schedule;
struct WeaponRemainRefreshEvent;

/// The tutorial's HUD. Takes the player, clock and score models as its arguments.
class IngameGuideWindow final : public HostWindow<IngameGuideView> {
public:
    /// Shows or hides a button of the tutorial. `btn` is a value of the enum `HUDUIChangableBtn`. Returns 1 if the
    /// button was visible before, -1 if it wasn't, and 0 if the tutorial has no such button. For the button `Fly`,
    /// returns whether the player was flying: 1 or -1. The result is currently unused.
    int32_t UIChangeFromAction(int32_t btn, bool active);
    /// Stops the match clock. If `isReq` is true, also tells the server that the player is leaving.
    void _sendExitSceneReq(bool isReq);

private:
    /// How long a kill streak is shown, in seconds.
    static constexpr float m_ContinuousKillCountTotalTime = 3;

    void SetUp(const ScriptValues& args) override;
    void Attach(const ScriptValues&) override;
    void Tick(float deltaTime) override;
    void OnHide() override;
    void OnCloseView() override;

    void OnEventHandler(const Event& event);
    /// Called once, `CorssHairDelayTime` seconds after the window was shown. Starts the fight: shows the HUD and the
    /// crosshair, and enables the joystick.
    void ShowCorssHair(float);
    void ShowRounds(const WeaponRemainRefreshEvent& record) const;
    void UpdateHpBar(int32_t max, int32_t now) const;
    void ShowContinuousKill(int32_t count);
    /// Updates the countdown of a reload. Despite its name, called every frame.
    void StartReloadCD(float deltaTime);

    Ref<Guide_InteractiveController> m_InteractiveController;
    std::shared_ptr<PlayerDataModel> m_PlayerDataModel;
    std::shared_ptr<TimeInfoModel> m_TimeInfoModel;
    DynamicObjects mDynamicObjects;
    std::shared_ptr<Schedule> m_schedule;
    /// Whether the music has been started.
    bool m_bPlayBGM = false;
    /// Total and remaining seconds of the current reload.
    float totalReloadTime = 0, leftReloadTime = 0;
    /// Whether a kill streak is shown, and for how many seconds.
    bool m_ContinuousShow = false;
    float m_ContinuousKillTime = 0;
};

}  // namespace Quillory
