#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/UtilState.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/events/ScoreEvents.h"
#include "battle/match/MatchTips.h"
#include "engine/scene/ComponentClass.h"
#include "ui/battleinfo/modes/TeamScoreWindow.h"
#include "ui/hud/common/EventReactions.h"
#include "ui/hud/common/HudUtil.h"

namespace Quillory {

class IngameRewardView final : public TeamScoreView {
public:
    /// The bounty on the local player.
    HudText SelfScoreText;
    /// The panel that shows the bounty.
    Ref<CanvasGroup> SocreBGCanvasGroup;

    FIELDS_AND_BASE(IngameRewardView, TeamScoreView, SocreBGCanvasGroup)

    void CreateView(SceneObject& root) override {
        FindScoreTexts(root, "Kill_Num");
        SelfScoreText = HudText::Find(&root, "DynamicRoot/RewardScores/Num");
    }
};

/// The bounty mode's window. In this mode, a kill earns the bounty on the victim.
class IngameRewardWindow final : public TeamScoreWindow<IngameRewardView> {
    /// The bounty on a player at the start of the battle.
    static constexpr int32_t kFirstBounty = 2;
    /// From this bounty on, the player is warned that they are a valuable target.
    static constexpr int32_t kHighBounty = 5;

    void Attach(const ScriptValues&) override {
        mEvents.Listen(Quillory_ECS_UI_GameScoreChange, Bind<&IngameRewardWindow::_onScoreChange>(this));
        mEvents.Listen(Quillory_ECS_UI_PersonScoreInfo, Bind<&IngameRewardWindow::_onPersonScoreChange>(this));
        HudUtil::CloseBeforeFight(m_View->windowAnimation);
        HudUtil::OpenWhenFightStarts(mEvents, m_View->windowAnimation);
        HudUtil::HideWhileDead(mEvents, m_View->SocreBGCanvasGroup);

        DrawScores();
        // The score is 0 until the server sends the first bounty. It may already have sent a higher one if the player
        // has restarted the game during the battle. `_onPersonScoreChange` shows later changes.
        const auto* player = GetPlayerComponent<ActorDataComponent>();
        const int32_t bounty = player && player->score != 0 ? player->score : kFirstBounty;
        m_View->SelfScoreText.SetTextFormat("{0}", bounty);
    }

    /// Called when the score of a camp has changed. Shows the score and, if the camp is close to victory, a message
    /// with the number of points that it still needs.
    void _onScoreChange(const GameScoreChangeEvent& event) {
        if (!ModeHud::IsOnScoreBar(event)) return;
        const bool isOwnCamp = IsOwnCamp(event.camp);
        ScoreBar& bar = ScoreBarOf(isOwnCamp);
        const bool hasChanged = event.score != bar.score;
        bar.Draw(event.score, maxCount);

        const bool isOpening = !SharedWithScripts().isSceneInitOver;
        if (!hasChanged || isOpening || !IsAboutToWin(isOwnCamp)) return;
        const std::string text = IngameText(isOwnCamp ? "Wanted_ShowDown_Self" : "Wanted_ShowDown_Enemy");
        const int64_t missingScore = int64_t{ModeHud::VictoryScore()} - event.score;
        ModeHud::ShowMilestone(Format(text, missingScore));
    }

    /// Called when the bounty on a player has changed.
    void _onPersonScoreChange(const PersonScoreInfoEvent& event) {
        if (!IsLocalPlayerIndex(event.actorIndex)) return;
        m_View->SelfScoreText.SetTextFormat("{0}", event.score);
        if (event.score > 0) ShowGuideTip(event.score >= kHighBounty ? "tutorial_Wanted_2" : "tutorial_Wanted_1");
    }
};

REGISTER_COMPONENT(IngameRewardView)
REGISTER_WINDOW(IngameRewardWindow)

}  // namespace Quillory
