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

/// Plays the explosion at the goal in which the given camp has scored.
void PlayGoalBoom(int32_t scoringCamp) {
    const auto* scene = GetSceneComponent<SceneComponent>();
    if (!scene || !scene->campOneColor || !scene->campTwoColor) return;
    const Ref<EffectCtrl>&one = scene->campOneColor->footBallBoom, &two = scene->campTwoColor->footBallBoom;
    if (one && two) (scoringCamp == 2 ? one : two)->Init("", true);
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
    mEvents.Listen(Quillory_ECS_UI_FootBallGoal, EventHandler<&Self::OnGoal>(this));
    mEvents.Listen(Quillory_ECS_UI_FootBallRoundOver, EventHandler<&Self::OnRoundOver>(this));
    mEvents.Listen<&Self::OnRoundStart>(this);
    mEvents.Listen(Quillory_ECS_UI_FootBallRushHour, EventHandler<&Self::OnRushHour>(this));
}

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

void FootBallModelController::StepGaming() {
    const FightGame* battle = GetFightGame();
    if (!battle || !battle->Pause() || valus.empty()) return;
    const int32_t round = std::clamp(m_footBallModel.curRoundIndex, 1, static_cast<int32_t>(valus.size()));
    clientWaitTime = static_cast<float>(valus[round - 1]) + kEndingSeconds;
}

void FootBallModelController::StepEnding() {
    if (m_footBallModel.bGoal && m_View->GoalEffect && !m_View->GoalEffect->ActiveSelf()) {
        m_View->GoalEffect->SetActive(true);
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

void FootBallModelController::StepTransition() {
    HudUtil::Show(m_View->GoalEffect, false);
    HudUtil::Show(m_View->FootBallGoalTip, false);
    for (const auto& background : {m_View->GoalTip_Draw, m_View->GoalTip_SelfBG, m_View->GoalTip_EnemyBG})
        ShowGoalBackground(background, false);
    if (!IsTransitionIdle()) return;
    if (std::exchange(m_footBallModel.bTransitionAnim1, true)) {
        m_footBallModel.sceneStage = SceneStage::Ready;
        return;
    }
    HudUtil::Show(m_View->FootBallTransitionObj, true);
    HudUtil::Open(m_View->FootBallTransitionAnim);
}

void FootBallModelController::StepWait() {
    clientWaitTime -= Time::DeltaTime();
    if (clientWaitTime <= 0 || IsTransitionIdle()) m_footBallModel.sceneStage = SceneStage::Gaming;
    if (!IsTransitionIdle()) return;
    HudUtil::Show(m_View->FootBallTransitionObj, false);
    if (auto* audio = Manager::Get<AudioManager>()) audio->RePlayMusic();
    RaiseEvent(Quillory_ECS_UI_ReplayOpenAnimation);
    RaiseEvent(Quillory_ECS_UI_ShowFootBallScore);
}

void FootBallModelController::OnGoal(const EvtParam& event) {
    const auto* scorer = m_PlayerDataModel ? m_PlayerDataModel->FindPlayer(event.iParam) : nullptr;
    const bool isOurs = scorer && scorer->CampIndex == m_PlayerDataModel->LocalPlayerCampId;
    HudUtil::Show(m_View->FootBallGoalTip, true);
    HudUtil::Open(m_View->FootBallGoalTipAnim);
    ShowGoalBackground(m_View->GoalTip_SelfBG, isOurs);
    ShowGoalBackground(m_View->GoalTip_EnemyBG, !isOurs);
    (isOurs ? m_View->GoalTipName_Self : m_View->GoalTipName_Enemy).SetText(scorer ? scorer->PlayerName : "");

    m_footBallModel.bGoal = true;
    m_footBallModel.GoalCampIndex = scorer ? scorer->CampIndex : IsOwnCamp(1) ? 2 : 1;
    m_footBallModel.sceneStage = SceneStage::Ending;
    PlayGoalBoom(m_footBallModel.GoalCampIndex);
}

void FootBallModelController::OnRoundOver() {
    if (auto* audio = Manager::Get<AudioManager>()) audio->StopMusic(false);
    m_footBallModel.sceneStage = SceneStage::Ending;
}

void FootBallModelController::OnRoundStart(const FootBallRoundStartEvent& event) {
    m_footBallModel.curRoundIndex = event.round;
    if (m_footBallModel.sceneStage != SceneStage::Gaming) RaiseEvent(Quillory_ECS_UI_TriggerUIAnimationHide);
}

}  // namespace Quillory
