#pragma once

#include "core/events/Subscriptions.h"
#include "engine/ui/CanvasGroup.h"
#include "ui/framework/states/AnimationOperation.h"

namespace Quillory {

class Window;

/// What the battle's windows do alike when something happens. It ends with `events`; a missing element does nothing.
namespace HudUtil {

/// Closes the window until the fight starts; after a reconnection it stays open.
void WaitForStart(const Ref<AnimationOperation>& windowAnimation);
/// Opens the window when the fight starts.
void OpenAtStart(Subscriptions& events, const Ref<AnimationOperation>& windowAnimation);
/// Closes the window for a scene that plays in between.
void CloseForScenes(Subscriptions& events, const Ref<AnimationOperation>& windowAnimation);

/// Hides the panel from the local player's death to his return.
void HideWhileDead(Subscriptions& events, const Ref<CanvasGroup>& panel);
/// Hides the picture of the resting stick during a touch.
void FadeRestingStick(Subscriptions& events, const Ref<CanvasGroup>& stick);
void HideWindow(const Window& window, bool animated);
/// Puts the buttons where the player has moved them to, now and whenever he moves them again.
void KeepSavedLayout(Subscriptions& events, Window& window);

}  // namespace HudUtil

}  // namespace Quillory
