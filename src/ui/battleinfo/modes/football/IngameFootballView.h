#pragma once

#include "engine/ui/widgets/Button.h"
#include "ui/battleinfo/modes/ModeHud.h"
#include "ui/battleinfo/modes/PlayerCells.h"
#include "ui/hud/common/IUIView.h"

namespace Quillory {

class IngameFootballView final : public Component, public IUIView {
public:
    /// Banner that announces a goal, with a separate background for each camp.
    Ref<SceneObject> FootBallGoalTip, GoalEffect;
    Ref<AnimationOperation> FootBallGoalTipAnim;
    Ref<CanvasGroup> GoalTip_EnemyBG, GoalTip_SelfBG, GoalTip_Draw;
    HudText GoalTipName_Enemy, GoalTipName_Self;
    /// Covers the screen between rounds.
    Ref<SceneObject> FootBallTransitionObj;
    Ref<AnimationOperation> FootBallTransitionAnim;

    Ref<SceneObject> FootBallShootBtn;
    Ref<Button> CancelShootBtn;

    Ref<SceneObject> blueScoreParent, redScoreParent;
    Ref<Image> blueScoreBar, redScoreBar;
    HudText blueScore, redScore;
    /// Played when the score on the left or right changes.
    Ref<AnimationOperation> LeftBarGet, RightBarGet;
    Ref<SceneObject> PartyInfoButton, PartyInfoButton_2;
    PlayerCells::List m_kBluePlayerInfos, m_kRedPlayerInfos;
    Ref<AnimationOperation> windowAnimation;

    FIELDS(IngameFootballView, FootBallGoalTip, GoalEffect, FootBallGoalTipAnim, GoalTip_EnemyBG, GoalTip_SelfBG,
           GoalTip_Draw, FootBallTransitionObj, FootBallTransitionAnim, FootBallShootBtn, CancelShootBtn,
           blueScoreParent, redScoreParent, blueScoreBar, redScoreBar, LeftBarGet, RightBarGet, PartyInfoButton,
           PartyInfoButton_2, m_kBluePlayerInfos, m_kRedPlayerInfos, windowAnimation)

    void CreateView(SceneObject&) override {
        if (GoalTip_EnemyBG) GoalTipName_Enemy = HudText::Find(&GoalTip_EnemyBG->Object(), "GoalPlayerName_Enemy");
        if (GoalTip_SelfBG) GoalTipName_Self = HudText::Find(&GoalTip_SelfBG->Object(), "GoalPlayerName_Self");
        blueScore = HudText::Find(blueScoreParent.Get(), "Football_Num");
        redScore = HudText::Find(redScoreParent.Get(), "Football_Num");
    }
    void DestroyView() override {}
};

}  // namespace Quillory
