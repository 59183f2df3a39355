#pragma once

#include <optional>

#include "ui/battleinfo/modes/ShowdownMusic.h"
#include "ui/battleinfo/modes/football/IngameFootballView.h"
#include "ui/hud/common/UIController.h"

namespace Quillory {

struct FootBallRoundStartEvent;
class PlayerDataModel;
struct UIChangeByActionEvent;

/// State of the transition between rounds.
struct FootBallModel {
    enum class SceneStage { Ready = 0, Gaming = 1, Ending = 2, Transition = 3, Wait = 4 };

    SceneStage sceneStage = SceneStage::Gaming;
    /// Number of the current round, starting with 1.
    int32_t curRoundIndex = 1;
    /// Whether the transition animation has been started.
    bool bTransitionAnim1 = false;
    /// Whether the round ended with a goal.
    bool bGoal = false;
    /// The camp that scored the last goal.
    int32_t GoalCampIndex = 0;
};

/// Handles the end of a round: the goal banner, the transition, and the start of the next round.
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
    /// Returns true before the transition animation starts, and again after it has finished.
    bool IsTransitionIdle() const;

    void OnGoal(const EvtParam& event);
    void OnRoundOver();
    void OnRoundStart(const FootBallRoundStartEvent& event);
    void OnRushHour() { mShowdown.Begin(); }

    std::shared_ptr<PlayerDataModel> m_PlayerDataModel;
    FootBallModel m_footBallModel;
    /// Length of the break before each round, in seconds.
    std::vector<int32_t> valus;
    /// Seconds left in the stage `Ending`.
    float waitTime = kEndingSeconds;
    /// Seconds after which the stage `Wait` ends even if the transition animation is still playing.
    float clientWaitTime = 7;
    ShowdownMusic mShowdown;
};

/// The shoot button. Aims while held, and kicks the ball when released.
class FootBallShootController final : public UIController<IngameFootballView> {
    void Attach() override;

    void OnPress();
    void OnRelease();
    void OnCancel();
    /// Called when a player dies or respawns.
    void OnLifeChange(const EvtParam& event);
    void OnButtonChange(const UIChangeByActionEvent& event);
    /// Cancels the button press, and stops aiming.
    void StopAiming();

    /// Whether the player is holding the button.
    bool bholder = false;
    /// Real time in seconds of the last shot. Empty if there was none.
    std::optional<double> lastShootTime;
};

class FootBallScoreController final : public UIController<IngameFootballView> {
    void SetUp() override;
    void Attach() override;
    void DrawScores();

    ScoreBar mLeft, mRight;
};

}  // namespace Quillory
