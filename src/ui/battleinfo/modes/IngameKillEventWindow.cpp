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
#include "ui/hud/common/PressHandler.h"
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
        mBlue.bar = mRed.bar = nullptr;
    }

    void Attach(const ScriptValues&) override {
        mEvents.Listen<&Self::OnScore>(this);
        mEvents.Listen(Quillory_ECS_UI_TriggerCampPlayerUpdate, EventHandler<&Self::BindCells>(this));
        HudUtil::OpenAtStart(mEvents, m_View->windowAnimation);
        mCells.Listen(mEvents);
        HudUtil::Fill(m_View->TeamBlueScoreImage, 0);
        HudUtil::Fill(m_View->TeamRedScoreImage, 0);
        DrawScores();
        if (m_View->m_kMaxScore) m_View->m_kMaxScore->SetTextFormat("{0}", maxCount);
        HudUtil::CloseUntilStart(m_View->windowAnimation);
        UpdateLeaderColors();
        BindCells();
    }

    void BindCells() { mCells.Bind(m_View->m_kBluePlayerInfos, m_View->m_kRedPlayerInfos); }

    /// Updates the colours. In a tie, the previous leader stays highlighted.
    void UpdateLeaderColors() {
        if (mBlue.score != mRed.score) m_View->ShowLeader(mBlue.score > mRed.score);
    }

    void OnScore(const GameScoreChangeEvent& event) {
        if (!GetPlayerComponent<ActorDataComponent>()) return;
        const bool isOwnCamp = IsOwnCamp(event.camp);
        const bool changed = ScoreBarOf(isOwnCamp).Draw(event.score, maxCount) != 0;
        UpdateLeaderColors();
        const bool hasTime = m_TimeInfoModel && m_TimeInfoModel->VictoryLeftsTime > m_TimeInfoModel->VictoryRushTime;
        if (!changed || !hasTime || !SharedWithScripts().isSceneInitOver || !IsAboutToWin(isOwnCamp)) return;
        ModeHud::ShowMilestone(Format(IngameText(isOwnCamp ? "milestone_kill_2" : "milestone_kill_1"), event.score,
                                      int64_t{ModeHud::VictoryScore()} - event.score));
    }

    std::shared_ptr<TimeInfoModel> m_TimeInfoModel;
    PlayerCells mCells;
};

REGISTER_COMPONENT(IngameKillEventView)
REGISTER_WINDOW(IngameKillEventWindow)

}  // namespace Quillory
