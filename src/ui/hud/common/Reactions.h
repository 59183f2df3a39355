#pragma once

#include "core/events/Subscriptions.h"
#include "engine/ui/CanvasGroup.h"
#include "ui/framework/states/AnimationOperation.h"

namespace Quillory {

class Window;

/// Reactions to events that many battle windows share. They last as long as `events`. Missing elements are ignored.
namespace HudUtil {

/// Closes the window until the fight starts. After a reconnect, the window stays open.
void CloseUntilStart(const Ref<AnimationOperation>& windowAnimation);
/// Opens the window when the fight starts.
void OpenAtStart(Subscriptions& events, const Ref<AnimationOperation>& windowAnimation);
/// Closes the window when a cutscene starts.
void CloseForCutscenes(Subscriptions& events, const Ref<AnimationOperation>& windowAnimation);

/// Hides the panel while the local player is dead.
void HideWhileDead(Subscriptions& events, const Ref<CanvasGroup>& panel);
/// Hides the image of the idle stick while the stick is being used.
void HideIdleStickOnTouch(Subscriptions& events, const Ref<CanvasGroup>& stick);
void HideWindow(const Window& window, bool animated);
/// Applies the player's saved button layout now, and each time the player changes it.
void ApplySavedLayout(Subscriptions& events, Window& window);

}  // namespace HudUtil

}  // namespace Quillory
