#pragma once

#include <string>

#include "core/events/Subscriptions.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/graphics/Image.h"
#include "ui/framework/states/AnimationOperation.h"
#include "ui/hud/common/HudText.h"

namespace Quillory {

class WidgetListeners;

/// A camp's score as a number and as a bar.
struct ScoreBar {
    HudText text;
    Ref<Image> bar;
    /// The score that was drawn last.
    int32_t score = 0;

    /// Draws a score. The bar is full at `target`, and empty for a target of 0. Tells by how much the score has risen.
    int64_t Draw(int32_t newScore, int32_t target);
};

/// What the windows of the modes do alike. The own camp is always left and blue.
namespace ModeHud {

/// The score that ends the match, the one from which a lead is announced, and the mode's `victory_param`.
int32_t TargetScore();
int32_t RushScore();
int32_t VictoryScore();

/// Makes a click on either button close the menu of phrases.
void BindPartyButtons(WidgetListeners& widgets, const Ref<SceneObject>& first, const Ref<SceneObject>& second);

/// Shows the text in the middle of the screen. The tips window reads it as a format.
void ShowMilestone(const std::string& text);

}  // namespace ModeHud

}  // namespace Quillory
