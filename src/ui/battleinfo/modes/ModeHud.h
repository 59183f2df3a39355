#pragma once

#include <string>

#include "core/events/Subscriptions.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/graphics/Image.h"
#include "ui/framework/states/AnimationOperation.h"
#include "ui/hud/common/HudText.h"

namespace Quillory {

struct GameScoreChangeEvent;
class WidgetListeners;

/// A camp's score as a number and as a bar.
struct ScoreBar {
    HudText text;
    Ref<Image> bar;
    /// The score that is currently shown.
    int32_t score = 0;

    /// Shows a score. The bar is full at `target`; if `target` is 0, the bar stays empty.
    void Draw(int32_t newScore, int32_t target);
};

/// Helpers for the windows of the game modes. The local player's camp is always blue and on the left.
namespace ModeHud {

/// Returns the score that ends the match, as defined in the column `gameover_cond` of the table GameModeInfos.
int32_t TargetScore();
/// Returns the minimum score at which the game announces that a team is in the lead.
int32_t RushScore();
/// Returns the score that players see as their goal, from the column `victory_param` of the table GameModeInfos.
int32_t VictoryScore();

/// Returns whether the score bar shows this score. Even if there are more camps, it only has room for two scores: that
/// of the local player's camp, and the highest of the others.
bool IsOnScoreBar(const GameScoreChangeEvent& event);

/// Makes both buttons close the phrase, emoji and voice menus.
void BindPartyButtons(WidgetListeners& widgets, const Ref<SceneObject>& first, const Ref<SceneObject>& second);

/// Shows a message in the middle of the screen. The message is used as a format string, so braces must be doubled.
void ShowMilestone(const std::string& text);

}  // namespace ModeHud

}  // namespace Quillory
