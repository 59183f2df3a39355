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
/// Listens for that start.
void OpenAtStart(Subscriptions& events, const Ref<AnimationOperation>& windowAnimation);
/// Closes it again for a scene that plays in between.
void CloseForScenes(Subscriptions& events, const Ref<AnimationOperation>& windowAnimation);

/// The panel is clear from the local player's death to his return.
void HideWhileDead(Subscriptions& events, const Ref<CanvasGroup>& panel);
/// The picture of the resting stick is clear during a touch.
void FadeRestingStick(Subscriptions& events, const Ref<CanvasGroup>& stick);
void HideWindow(const Window& window, bool animated);
/// The buttons stand where the player has put them, also after he has moved them.
void KeepSavedLayout(Subscriptions& events, Window& window);

}  // namespace HudUtil

}  // namespace Quillory
