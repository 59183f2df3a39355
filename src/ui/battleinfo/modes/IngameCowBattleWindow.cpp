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
        mPersistentEvents.Listen(Quillory_ECS_UI_PersonScoreInfo,
                                 EventHandler<&CowScoreController::RefreshScoreInfo>(this));
    }

    void Attach() override {
        if (!_scoreView) return;
        mWidgets.OnClick(_scoreView->OpenInfoButton, PressHandler<&CowScoreController::Expand>(this));
        mWidgets.OnClick(_scoreView->CloseInfoButton, PressHandler<&CowScoreController::Collapse>(this));
        mWidgets.OnClick(_scoreView->CloseMultiInfoButton, PressHandler<&CowScoreController::Collapse>(this));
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
        HudUtil::CloseUntilStart(m_View->windowAnimation);
        HudUtil::OpenAtStart(mEvents, m_View->windowAnimation);
        HudUtil::HideWhileDead(mEvents, m_View->SocreBGCanvasGroup);
        HudUtil::CloseDuringBreaks(mEvents, m_View->windowAnimation);
        mEvents.Listen(Quillory_ECS_UI_PersonScoreInfo, EventHandler<&IngameCowBattleWindow::OnScore>(this));
    }

    void OnScore() {
        const auto* player = GetPlayerComponent<ActorDataComponent>();
        if (!player) return;
        m_View->ScoreTipsText.SetTextFormat("{0}", player->score);
        if (const int32_t rank = player->Rank(); std::exchange(rankSelf, rank) != rank)
            m_View->RankTipsText.SetText(HudUtil::RankText(rank));
        HudUtil::Open(m_View->ScoreTipsAnimation);
        AnnounceLeader();
    }

    void AnnounceLeader() {
        const auto* scores = GetSceneComponent<SceneScoreComponent>();
        if (!scores || !m_PlayerDataModel) return;
        const PbProtocol::CampScoreInfo leader = scores->GetFirstScoreInfo();
        const int32_t camp = leader.scoreValue >= std::max(ModeHud::RushScore(), 0) ? leader.camp : kNoCamp;
        if (std::exchange(firstIndex, camp) == camp || camp == kNoCamp) return;
        const auto* players = m_PlayerDataModel->FindPlayersByCamp(camp);
        if (!players || players->empty() || players->size() > 2) return;
        ModeHud::ShowMilestone(Format(IngameText(players->size() == 2 ? "milestone_cow_3" : "milestone_cow_1"),
                                      AsLiteral(players->front()->PlayerName), leader.scoreValue,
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
    /// `firstIndex` is the last camp that was announced as the leader, `rankSelf` the last rank that was shown.
    int32_t firstIndex = kNoCamp, rankSelf = 0;
};

REGISTER_WINDOW(IngameCowBattleWindow)

}  // namespace Quillory
