#include "ui/hud/common/EventReactions.h"

#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/events/KillEvents.h"
#include "core/events/EventRecord.h"
#include "ui/framework/windows/UIManager.h"
#include "ui/framework/windows/Window.h"
#include "ui/hud/common/HudUtil.h"

namespace Quillory::HudUtil {

void CloseBeforeFight(const Ref<AnimationOperation>& windowAnimation) {
    if (windowAnimation && !IsReconnect()) windowAnimation->PlayCloseAnimation();
}

void OpenWhenFightStarts(Subscriptions& events, const Ref<AnimationOperation>& windowAnimation) {
    if (!windowAnimation) return;
    events.Listen(Quillory_ECS_UI_TriggerAnimation,
                  {windowAnimation.Get(), [windowAnimation](const Event&) { windowAnimation->PlayOpenAnimation(); }});
}

void CloseDuringBreaks(Subscriptions& events, const Ref<AnimationOperation>& windowAnimation) {
    if (!windowAnimation) return;
    events.Listen(Quillory_ECS_UI_TriggerUIAnimationHide,
                  {windowAnimation.Get(), [windowAnimation](const Event&) { windowAnimation->PlayCloseAnimation(); }});
}

void HideWhileDead(Subscriptions& events, const Ref<CanvasGroup>& panel) {
    if (!panel) return;
    const auto onKill = [panel](const Event& event) {
        if (IsLocalPlayerIndex(ReadEvent<KillInfoEvent>(event).killed)) panel->SetAlpha(0);
    };
    const auto onDeath = [panel](const Event& event) {
        if (IsLocalPlayer(ParamOf(event).eParam)) panel->SetAlpha(0);
    };
    const auto onRecover = [panel](const Event& event) {
        if (IsLocalPlayer(ParamOf(event).eParam)) panel->SetAlpha(1);
    };

    events.Listen(Quillory_ECS_UI_KillInfo, {panel.Get(), onKill});
    // Also listen for the player's death. There is no kill event if the player was killed while the connection was
    // lost.
    events.Listen(Quillory_ECS_UI_Player_Die, {panel.Get(), onDeath});
    events.Listen(Quillory_ECS_UI_Player_Recover, {panel.Get(), onRecover});
}

void HideIdleStickOnTouch(Subscriptions& events, const Ref<CanvasGroup>& stick) {
    if (!stick) return;
    const auto fade = [stick](const Event& event) {
        stick->SetAlpha(event.evtName == Quillory_ECS_UI_OnTouchUp ? 1 : 0);
    };
    events.Listen(Quillory_ECS_UI_OnTouchStart, {stick.Get(), fade});
    events.Listen(Quillory_ECS_UI_OnTouchUp, {stick.Get(), fade});
}

void HideWindow(const Window& window, bool animated) {
    if (auto* windows = Manager::Get<UIManager>()) windows->HideWindow(window.GetName(), animated);
}

void ApplySavedLayout(Subscriptions& events, Window& window) {
    const auto apply = [&window] {
        if (auto* windows = Manager::Get<UIManager>()) windows->SetWindowUserDefinedButton(window);
    };
    events.Listen(Quillory_ECS_UI_UserDefinedButtonOnSave, {&window, [apply](const Event&) { apply(); }});
    apply();
}

}  // namespace Quillory::HudUtil
