#pragma once

#include <optional>

#include "ui/battleinfo/modes/ShowdownMusic.h"
#include "ui/battleinfo/modes/football/IngameFootballView.h"
#include "ui/hud/common/UIController.h"

namespace Quillory {

struct FootBallRoundStartEvent;
class PlayerDataModel;
struct UIChangeByActionEvent;

/// Where the window is on its way from one round to the next.
struct FootBallModel {
    enum class SceneStage { Ready = 0, Gaming = 1, Ending = 2, Transition = 3, Wait = 4 };

    SceneStage sceneStage = SceneStage::Gaming;
    /// The number of the round, from 1.
    int32_t curRoundIndex = 1;
    /// Whether the transition's animation has been started.
    bool bTransitionAnim1 = false;
    /// Whether the round has ended with a goal, and the camp that has scored it.
    bool bGoal = false;
    int32_t GoalCampIndex = 0;
};

/// Leads from a goal through its banner and the transition to the next round.
class FootBallModelController final : public UIController<IngameFootballView> {
public:
    explicit FootBallModelController(std::shared_ptr<PlayerDataModel> players)
        : m_PlayerDataModel(std::move(players)) {}

private:
    using SceneStage = FootBallModel::SceneStage;
    static constexpr float kEndingSeconds = 3;

    void SetUp() override;
    void Attach() override;
    void Tick() override;

    void StepGaming();
    void StepEnding();
    void StepTransition();
    void StepWait();
    bool TransitionRests() const;

    void OnGoal(const EvtParam& told);
    void OnRoundOver();
    void OnRoundStart(const FootBallRoundStartEvent& told);
    void OnRushHour() { mShowdown.Begin(); }

    std::shared_ptr<PlayerDataModel> m_PlayerDataModel;
    FootBallModel m_footBallModel;
    /// The seconds ahead of each round.
    std::vector<int32_t> valus;
    /// Seconds left of the stage `Ending`, and until the stage `Wait` gives up.
    float waitTime = kEndingSeconds, clientWaitTime = 7;
    ShowdownMusic mShowdown;
};

/// The button of the shot: one is aimed while the button is held, and kicked when that is let go.
class FootBallShootController final : public UIController<IngameFootballView> {
    void Attach() override;

    void OnPress();
    void OnRelease();
    void OnCancel();
    /// Hears that the player has died or come back.
    void OnLifeChange(const EvtParam& told);
    void OnButtonChange(const UIChangeByActionEvent& told);
    /// Forgets the press, and with it the aim that it began.
    void StopAiming();

    /// Whether the button of the shot is held.
    bool bholder = false;
    /// The real time in seconds of the last shot.
    std::optional<double> lastShootTime;
};

class FootBallScoreController final : public UIController<IngameFootballView> {
    void SetUp() override;
    void Attach() override;
    void DrawScores();

    ScoreBar mLeft, mRight;
};

}  // namespace Quillory
