#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/FightGame.h"
#include "battle/effects/EffectCtrl.h"
#include "battle/events/RoundEvents.h"
#include "battle/match/SceneComponent.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/match/scenery/SceneItemChangeColor.h"
#include "core/events/RaiseEvent.h"
#include "engine/time/Time.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/profile/TableValues.h"
#include "render/audio/AudioManager.h"
#include "ui/battleinfo/modes/football/FootBallControllers.h"
#include "ui/hud/common/Playback.h"
#include "ui/hud/common/Widgets.h"
#include "ui/hud/models/PlayerDataModel.h"

namespace Quillory {

namespace {

void ShowGoalBackground(const Ref<CanvasGroup>& background, bool visible) {
    if (background) background->SetAlpha(visible ? 1 : 0);
}

/// Returns the camp that the local player doesn't belong to. Football is played by the camps 1 and 2.
int32_t EnemyCamp() {
    return IsOwnCamp(1) ? 2 : 1;
}

/// Plays the explosion at the goal in which the given camp has scored: the other camp's goal.
void PlayGoalBoom(int32_t scoringCamp) {
    const auto* scene = GetSceneComponent<SceneComponent>();
    if (!scene || !scene->campOneColor || !scene->campTwoColor) return;
    const Ref<EffectCtrl>& goalOfCampOne = scene->campOneColor->footBallBoom;
    const Ref<EffectCtrl>& goalOfCampTwo = scene->campTwoColor->footBallBoom;
    if (goalOfCampOne && goalOfCampTwo) (scoringCamp == 2 ? goalOfCampOne : goalOfCampTwo)->Play();
}

}  // namespace

void FootBallModelController::SetUp() {
    const SceneInfoComponent* scene = GetSceneInfo();
    if (!scene || !scene->gameModeInfosData) return;
    const auto seconds = ValuesOf(scene->gameModeInfosData->football_roundreadytime);
    valus.assign(seconds.begin(), seconds.end());
}

void FootBallModelController::Attach() {
    using Self = FootBallModelController;
    mEvents.Listen(Quillory_ECS_UI_FootBallGoal, Bind<&Self::OnGoal>(this));
    mEvents.Listen(Quillory_ECS_UI_FootBallRoundOver, Bind<&Self::OnRoundOver>(this));
    mEvents.Listen(Quillory_ECS_UI_FootBallRoundStart, Bind<&Self::OnRoundStart>(this));
    mEvents.Listen(Quillory_ECS_UI_FootBallRushHour, Bind<&Self::OnRushHour>(this));
}

/// The stages follow each other in this order: `Gaming` until the round is over, `Ending` with the goal banner,
/// `Transition` until its animation has ended, `Ready` for one frame, `Wait`, and `Gaming` again.
void FootBallModelController::Tick() {
    switch (m_footBallModel.sceneStage) {
        case SceneStage::Gaming: StepGaming(); break;
        case SceneStage::Ending: StepEnding(); break;
        case SceneStage::Transition: StepTransition(); break;
        case SceneStage::Ready:
            m_footBallModel.sceneStage = SceneStage::Wait;
            m_footBallModel.bTransitionAnim1 = false;
            break;
        case SceneStage::Wait: StepWait(); break;
    }
    mShowdown.Update();
}

/// While the battle is paused before a round, sets the timeout for the next stage `Wait`. Rounds without an entry in
/// `valus` use the last one.
void FootBallModelController::StepGaming() {
    const FightGame* battle = GetFightGame();
    if (!battle || !battle->Pause() || valus.empty()) return;
    const int32_t round = std::clamp(m_footBallModel.curRoundIndex, 1, static_cast<int32_t>(valus.size()));
    clientWaitTime = static_cast<float>(valus[round - 1]) + kEndingSeconds;
}

/// Leaves some time to look at the goal banner. After a goal, also shows an effect.
void FootBallModelController::StepEnding() {
    const bool isEffectHidden = m_View->GoalEffect && !m_View->GoalEffect->ActiveSelf();
    const bool isFirstStepAfterGoal = m_footBallModel.bGoal && isEffectHidden;
    if (isFirstStepAfterGoal) {
        m_View->GoalEffect->SetActive(true);
        // The timeout of the stage `Wait` also includes this stage. `StepGaming` sets it before each round.
        clientWaitTime -= waitTime;
    }

    waitTime -= Time::DeltaTime();
    if (waitTime > 0) return;
    waitTime = kEndingSeconds;
    m_footBallModel.sceneStage = SceneStage::Transition;
    m_footBallModel.bGoal = false;
}

bool FootBallModelController::IsTransitionIdle() const {
    return !m_View->FootBallTransitionAnim || m_View->FootBallTransitionAnim->isOpenAnimationStop();
}

/// Called in each frame of this stage. Hides the goal banner, starts the transition animation, and waits until it has
/// ended.
void FootBallModelController::StepTransition() {
    HudUtil::Show(m_View->GoalEffect, false);
    HudUtil::Show(m_View->FootBallGoalTip, false);
    for (const auto& background : {m_View->GoalTip_Draw, m_View->GoalTip_SelfBG, m_View->GoalTip_EnemyBG})
        ShowGoalBackground(background, false);

    const bool isPlaying = !IsTransitionIdle();
    if (isPlaying) return;
    const bool hasPlayed = m_footBallModel.bTransitionAnim1;
    if (hasPlayed) {
        m_footBallModel.sceneStage = SceneStage::Ready;
        return;
    }

    // The stage `Ready` resets this for the next transition.
    m_footBallModel.bTransitionAnim1 = true;
    HudUtil::Show(m_View->FootBallTransitionObj, true);
    HudUtil::PlayOpenAnimation(m_View->FootBallTransitionAnim);
}

/// Uncovers the screen, and starts the next round.
void FootBallModelController::StepWait() {
    clientWaitTime -= Time::DeltaTime();
    if (!IsTransitionIdle()) {
        // This normally doesn't happen, because `StepTransition` has already waited for the animation. After a timeout,
        // the round starts with the screen covered.
        if (clientWaitTime <= 0) m_footBallModel.sceneStage = SceneStage::Gaming;
        return;
    }

    m_footBallModel.sceneStage = SceneStage::Gaming;
    HudUtil::Show(m_View->FootBallTransitionObj, false);
    if (auto* audio = Manager::Get<AudioManager>()) audio->RePlayMusic();
    RaiseEvent(Quillory_ECS_UI_ReplayOpenAnimation);
    RaiseEvent(Quillory_ECS_UI_ShowFootBallScore);
}

/// Called when a player has scored a goal, which ends the round. A goal by an unknown player counts as an enemy's.
void FootBallModelController::OnGoal(const EvtParam& event) {
    const int32_t scorerIndex = event.iParam;
    const auto* scorer = m_PlayerDataModel ? m_PlayerDataModel->FindPlayer(scorerIndex) : nullptr;
    const bool isOurs = scorer && scorer->CampIndex == m_PlayerDataModel->LocalPlayerCampId;
    HudUtil::Show(m_View->FootBallGoalTip, true);
    HudUtil::PlayOpenAnimation(m_View->FootBallGoalTipAnim);
    ShowGoalBackground(m_View->GoalTip_SelfBG, isOurs);
    ShowGoalBackground(m_View->GoalTip_EnemyBG, !isOurs);
    (isOurs ? m_View->GoalTipName_Self : m_View->GoalTipName_Enemy).SetText(scorer ? scorer->PlayerName : "");

    m_footBallModel.bGoal = true;
    m_footBallModel.GoalCampIndex = scorer ? scorer->CampIndex : EnemyCamp();
    m_footBallModel.sceneStage = SceneStage::Ending;
    PlayGoalBoom(m_footBallModel.GoalCampIndex);
}

void FootBallModelController::OnRoundOver() {
    if (auto* audio = Manager::Get<AudioManager>()) audio->StopMusic(/*isStopSceneMusic=*/false);
    m_footBallModel.sceneStage = SceneStage::Ending;
}

void FootBallModelController::OnRoundStart(const FootBallRoundStartEvent& event) {
    m_footBallModel.curRoundIndex = event.round;
    if (m_footBallModel.sceneStage != SceneStage::Gaming) RaiseEvent(Quillory_ECS_UI_TriggerUIAnimationHide);
}

}  // namespace Quillory
