#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/UtilState.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/events/ScoreEvents.h"
#include "battle/match/MatchTips.h"
#include "engine/scene/ComponentClass.h"
#include "ui/battleinfo/modes/PlayerCells.h"
#include "ui/battleinfo/modes/TeamScoreWindow.h"
#include "ui/hud/common/EventReactions.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Widgets.h"
#include "ui/hud/models/TimeInfoModel.h"

namespace Quillory {

/// The elements of the team match window. The background colours of the scores show which team leads.
class IngameKillEventView final : public TeamScoreView {
public:
    PlayerCells::List m_kBluePlayerInfos, m_kRedPlayerInfos;
    Ref<Label> m_kMaxScore;
    Ref<Image> m_kMaxScoreBg;
    /// Background colours: `m_kNormalBgColor` for the trailing camp, the others for the leading camp.
    Color m_kNormalBgColor, m_kBlueBgColor, m_kRedBgColor;
    /// Text colours: `m_kHigentTextColor` for the leading camp, the others for the trailing camp.
    Color m_kHigentTextColor, m_kBlueTextColor, m_kRedTextColor;

    FIELDS_AND_BASE(IngameKillEventView, TeamScoreView, m_kBluePlayerInfos, m_kRedPlayerInfos, m_kMaxScore,
                    m_kMaxScoreBg, m_kNormalBgColor, m_kBlueBgColor, m_kRedBgColor, m_kHigentTextColor,
                    m_kBlueTextColor, m_kRedTextColor)

    void CreateView(SceneObject& root) override { FindScoreTexts(root, "Kill_Num"); }

    void ShowLeader(bool blue) const {
        Paint(m_kMaxScoreBg, blue ? m_kBlueBgColor : m_kRedBgColor);
        Paint(TeamBlueScoreImage, blue ? m_kBlueBgColor : m_kNormalBgColor);
        Paint(TeamRedScoreImage, blue ? m_kNormalBgColor : m_kRedBgColor);
        TeamBlueScoreText.SetColor(blue ? m_kHigentTextColor : m_kBlueTextColor);
        TeamRedScoreText.SetColor(blue ? m_kRedTextColor : m_kHigentTextColor);
    }

private:
    static void Paint(const Ref<Image>& image, const Color& color) {
        if (image) image->SetColor(color);
    }
};

/// The team match window: two camps compete for kills.
class IngameKillEventWindow final : public TeamScoreWindow<IngameKillEventView> {
    using Self = IngameKillEventWindow;

    void SetUp(const ScriptValues& args) override {
        m_TimeInfoModel = HudUtil::ModelAt<TimeInfoModel>(args, 0);
        TeamScoreWindow::SetUp(args);
        // Don't use the images behind the scores as bars: in this window, their colours show which camp is leading.
        mBlue.bar = mRed.bar = nullptr;
    }

    /// Called each time the window is shown. Draws the current scores and players, and listens for changes.
    void Attach(const ScriptValues&) override {
        mEvents.Listen(Quillory_ECS_UI_GameScoreChange, Bind<&Self::OnScore>(this));
        mEvents.Listen(Quillory_ECS_UI_TriggerCampPlayerUpdate, Bind<&Self::BindCells>(this));
        mCells.Listen(mEvents);
        HudUtil::CloseBeforeFight(m_View->windowAnimation);
        HudUtil::OpenWhenFightStarts(mEvents, m_View->windowAnimation);

        HudUtil::Fill(m_View->TeamBlueScoreImage, 0);
        HudUtil::Fill(m_View->TeamRedScoreImage, 0);
        DrawScores();
        if (m_View->m_kMaxScore) m_View->m_kMaxScore->SetTextFormat("{0}", maxCount);
        UpdateLeaderColors();
        BindCells();
    }

    void BindCells() { mCells.SetViews(m_View->m_kBluePlayerInfos, m_View->m_kRedPlayerInfos); }

    /// Updates the colours. In a tie, the previous leader stays highlighted.
    void UpdateLeaderColors() {
        if (mBlue.score != mRed.score) m_View->ShowLeader(mBlue.score > mRed.score);
    }

    void OnScore(const GameScoreChangeEvent& event) {
        if (!GetPlayerComponent<ActorDataComponent>()) return;
        if (!ModeHud::IsOnScoreBar(event)) return;
        const bool isOwnCamp = IsOwnCamp(event.camp);
        ScoreBar& bar = ScoreBarOf(isOwnCamp);
        const bool hasChanged = event.score != bar.score;
        bar.Draw(event.score, maxCount);
        UpdateLeaderColors();
        // When one camp's score changes, this event is raised for all camps.
        if (hasChanged && MayShowMilestone() && IsAboutToWin(isOwnCamp)) ShowMilestone(isOwnCamp, event.score);
    }

    /// Returns false during the opening sequence, and during the countdown at the end of the match.
    bool MayShowMilestone() const {
        const bool hasTimeLeft =
            m_TimeInfoModel && m_TimeInfoModel->VictoryLeftsTime > m_TimeInfoModel->VictoryRushTime;
        return hasTimeLeft && SharedWithScripts().isSceneInitOver;
    }

    /// Tells the player how many kills a camp has, and how many it still needs to win.
    static void ShowMilestone(bool isOwnCamp, int32_t score) {
        const std::string text = IngameText(isOwnCamp ? "milestone_kill_2" : "milestone_kill_1");
        ModeHud::ShowMilestone(Format(text, score, int64_t{ModeHud::VictoryScore()} - score));
    }

    std::shared_ptr<TimeInfoModel> m_TimeInfoModel;
    PlayerCells mCells;
};

REGISTER_COMPONENT(IngameKillEventView)
REGISTER_WINDOW(IngameKillEventWindow)

}  // namespace Quillory
