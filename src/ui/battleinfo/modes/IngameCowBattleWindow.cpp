#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/match/MatchTips.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/match/rounds/SceneScoreComponent.h"
#include "protocol/messages/Battle.h"
#include "ui/battleinfo/modes/CowBattleMiniMapController.h"
#include "ui/battleinfo/modes/ModeHud.h"
#include "ui/hud/common/EventReactions.h"
#include "ui/hud/common/HostWindow.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Playback.h"

namespace Quillory {

/// Updates the scoreboard, even while the window is hidden. Also expands and collapses the scoreboard.
class CowScoreController final : public UIController<IngameCowBattleView> {
public:
    explicit CowScoreController(std::shared_ptr<PlayerDataModel> players) : _playerDataModel(std::move(players)) {}

private:
    void SetUp() override {
        _scoreView = m_View->scoreView;
        const SceneInfoComponent* scene = GetSceneInfo();
        if (_scoreView) _scoreView->SetGameModel(scene && scene->isTwoPlayerMode);
        mPersistentEvents.Listen(Quillory_ECS_UI_PersonScoreInfo, Bind<&CowScoreController::RefreshScoreInfo>(this));
    }

    void Attach() override {
        if (!_scoreView) return;
        mWidgets.OnClick(_scoreView->OpenInfoButton, Bind<&CowScoreController::Expand>(this));
        mWidgets.OnClick(_scoreView->CloseInfoButton, Bind<&CowScoreController::Collapse>(this));
        mWidgets.OnClick(_scoreView->CloseMultiInfoButton, Bind<&CowScoreController::Collapse>(this));
    }

    void Expand() {
        _scoreView->SetScoreInfoOpen(true);
        RefreshScoreInfo();
    }

    void Collapse() { _scoreView->SetScoreInfoOpen(false); }

    void RefreshScoreInfo() {
        const auto* scores = GetSceneComponent<SceneScoreComponent>();
        if (!scores || !_scoreView || !_playerDataModel) return;
        for (const auto [camp, score] : scores->GetScore()) {
            if (const auto* players = _playerDataModel->FindPlayersByCamp(camp))
                _scoreView->SetInfo(*players, scores->GetRankNumByCamp(camp), score,
                                    _playerDataModel->LocalPlayerCampId);
        }
    }

    Ref<IngameCowScoreView> _scoreView;
    std::shared_ptr<PlayerDataModel> _playerDataModel;
};

/// The window for the cowboy modes, in which a camp scores while one of its players wears the hat.
class IngameCowBattleWindow final : public HostWindow<IngameCowBattleView> {
    void SetUp(const ScriptValues& args) override {
        m_PlayerDataModel = HudUtil::ModelAt<PlayerDataModel>(args, 0);
        AddController<CowBattleMiniMapController>();
        AddController<CowScoreController>(m_PlayerDataModel);
    }

    void Attach(const ScriptValues&) override {
        HudUtil::CloseBeforeFight(m_View->windowAnimation);
        HudUtil::OpenWhenFightStarts(mEvents, m_View->windowAnimation);
        HudUtil::HideWhileDead(mEvents, m_View->SocreBGCanvasGroup);
        HudUtil::CloseDuringBreaks(mEvents, m_View->windowAnimation);
        mEvents.Listen(Quillory_ECS_UI_PersonScoreInfo, Bind<&IngameCowBattleWindow::OnScore>(this));
    }

    void OnScore() {
        const auto* player = GetPlayerComponent<ActorDataComponent>();
        if (!player) return;
        m_View->ScoreTipsText.SetTextFormat("{0}", player->score);
        const int32_t rank = player->Rank();
        if (rank != rankSelf) m_View->RankTipsText.SetText(HudUtil::RankText(rank));
        rankSelf = rank;
        HudUtil::PlayOpenAnimation(m_View->ScoreTipsAnimation);
        AnnounceLeader();
    }

    /// Shows a message when another camp takes the lead. Only announces a leader with at least `ModeHud::RushScore`
    /// points.
    void AnnounceLeader() {
        const auto* scores = GetSceneComponent<SceneScoreComponent>();
        if (!scores || !m_PlayerDataModel) return;
        const PbProtocol::CampScoreInfo first = scores->GetFirstScoreInfo();
        const bool hasEnoughPoints = first.scoreValue >= std::max(ModeHud::RushScore(), 0);
        const int32_t leader = hasEnoughPoints ? first.camp : kNoCamp;

        // Despite its name, `firstIndex` stores the leading camp.
        const int32_t previousLeader = firstIndex;
        firstIndex = leader;
        if (leader == previousLeader || leader == kNoCamp) return;

        // There are only texts for camps of one and two players: "{0} leads with {1}!" and "{0} and {2} lead with
        // {1}!".
        const auto* players = m_PlayerDataModel->FindPlayersByCamp(leader);
        if (!players || players->empty() || players->size() > 2) return;
        const std::string text = IngameText(players->size() == 2 ? "milestone_cow_3" : "milestone_cow_1");
        ModeHud::ShowMilestone(Format(text, AsLiteral(players->front()->PlayerName), first.scoreValue,
                                      AsLiteral(players->back()->PlayerName)));
    }

    /// Escapes braces, because the result is used as a format string.
    static std::string AsLiteral(const std::string& name) {
        std::string literal;
        for (const char letter : name) literal.append(letter == '{' || letter == '}' ? 2 : 1, letter);
        return literal;
    }

    static constexpr int32_t kNoCamp = -1;

    std::shared_ptr<PlayerDataModel> m_PlayerDataModel;
    /// The camp that was leading at the last change of scores; `kNoCamp` if no camp had enough points.
    int32_t firstIndex = kNoCamp;
    /// The player's rank, as it is shown.
    int32_t rankSelf = 0;
};

REGISTER_WINDOW(IngameCowBattleWindow)

}  // namespace Quillory
