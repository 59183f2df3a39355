#pragma once

#include "battle/BattleHelpers.h"
#include "battle/match/SceneInfoComponent.h"
#include "ui/hud/BattleExit.h"
#include "ui/hud/buttons/Controls.h"
#include "ui/hud/common/DynamicObjects.h"
#include "ui/hud/common/EventReactions.h"
#include "ui/hud/common/HostWindow.h"
#include "ui/hud/common/HudUtil.h"

namespace Quillory {

/// Base class for the main battle windows, `IngameBaseWindow` and `IngamePVEBaseWindow`. Manages the joystick, the
/// saved button layout, and UI objects that skills and other actions load into the window. Reports the frame rate and
/// the ping when the window closes. The view needs a `JoystickStatic`.
template <class View>
class FightWindow : public HostWindow<View> {
protected:
    using HostWindow<View>::mEvents;
    using HostWindow<View>::m_View;

    explicit FightWindow(bool reportsLevel) : mReportsLevel(reportsLevel) {}

    void Attach(const ScriptValues&) override {
        HudUtil::ActivateJoystick(IsReconnect());
        HudUtil::HideIdleStickOnTouch(mEvents, m_View->JoystickStatic);
        HudUtil::ApplySavedLayout(mEvents, *this);
        mEvents.Listen(Quillory_ECS_UI_TriggerAnimation, Bind<&FightWindow::OnStart>(this));
    }

    void OnCloseView() override {
        if (!m_View) return;
        mDynamicObjects.Clear();
        HostWindow<View>::OnCloseView();
        ReportFrameRateAndPing(mRoomId, mReportsLevel);
    }

    DynamicObjects mDynamicObjects;

private:
    void OnStart() {
        HudUtil::ActivateJoystick(true);
        if (const SceneInfoComponent* scene = GetSceneInfo()) mRoomId = scene->roomID;
    }

    /// ID of the battle's room; 0 until the fight has started.
    int64_t mRoomId = 0;
    const bool mReportsLevel;
};

}  // namespace Quillory
