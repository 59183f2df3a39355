#include "ui/battleinfo/modes/ModeHud.h"

#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/events/ScoreEvents.h"
#include "battle/events/TipEvents.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/match/rounds/SceneScoreComponent.h"
#include "core/events/RaiseEvent.h"
#include "protocol/messages/TablesGToP.h"
#include "ui/hud/buttons/Controls.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/WidgetListeners.h"
#include "ui/hud/common/Widgets.h"

namespace Quillory {

void ScoreBar::Draw(int32_t newScore, int32_t target) {
    text.SetTextFormat("{0}", newScore);
    HudUtil::Fill(bar, HudUtil::Ratio(newScore, target));
    score = newScore;
}

namespace ModeHud {

int32_t TargetScore() {
    const SceneInfoComponent* scene = GetSceneInfo();
    return scene ? scene->score : 0;
}

int32_t RushScore() {
    const SceneInfoComponent* scene = GetSceneInfo();
    return scene ? scene->RunshTime() : 0;
}

int32_t VictoryScore() {
    const SceneInfoComponent* scene = GetSceneInfo();
    return scene && scene->gameModeInfosData ? scene->gameModeInfosData->victory_param : 0;
}

bool IsOnScoreBar(const GameScoreChangeEvent& event) {
    const auto* scores = GetSceneComponent<SceneScoreComponent>();
    if (IsOwnCamp(event.camp) || !scores) return true;
    return std::ranges::none_of(scores->GetScore(), [&](const CampValues::Entry& other) {
        return other.camp != event.camp && !IsOwnCamp(other.camp) && other.value > event.score;
    });
}

void BindPartyButtons(WidgetListeners& widgets, const Ref<SceneObject>& first, const Ref<SceneObject>& second) {
    for (const auto& button : {first, second}) {
        if (button) widgets.OnClick(button, {button.Get(), [](SceneObject&) { HudUtil::CloseMenus(); }});
    }
}

void ShowMilestone(const std::string& text) {
    RaiseEvent(ShowMilestoneTipEvent{.text = text});
}

}  // namespace ModeHud

}  // namespace Quillory
