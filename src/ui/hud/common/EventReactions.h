#pragma once

#include "core/events/Subscriptions.h"
#include "engine/ui/CanvasGroup.h"
#include "ui/framework/states/AnimationOperation.h"

namespace Quillory {

class Window;

/// Functions that make battle windows react to game events. The listeners are added to the parameter `events`, and
/// removed when that object is cleared or destroyed. Null elements are ignored.
namespace HudUtil {

/// Closes the window before the fight. `OpenWhenFightStarts` opens it again. Does nothing after a reconnect.
void CloseBeforeFight(const Ref<AnimationOperation>& windowAnimation);
/// Opens the window when the fight starts.
void OpenWhenFightStarts(Subscriptions& events, const Ref<AnimationOperation>& windowAnimation);
/// Closes the window for a cutscene, while waiting for other players, and before a new football round.
/// `OpenWhenFightStarts` opens it again.
void CloseDuringBreaks(Subscriptions& events, const Ref<AnimationOperation>& windowAnimation);

/// Hides the panel while the local player is dead.
void HideWhileDead(Subscriptions& events, const Ref<CanvasGroup>& panel);
/// Hides the image of the idle joystick while the player is using the joystick.
void HideIdleStickOnTouch(Subscriptions& events, const Ref<CanvasGroup>& stick);
void HideWindow(const Window& window, bool animated);
/// Applies the player's saved button layout now, and again whenever the player changes it.
void ApplySavedLayout(Subscriptions& events, Window& window);

}  // namespace HudUtil

}  // namespace Quillory
