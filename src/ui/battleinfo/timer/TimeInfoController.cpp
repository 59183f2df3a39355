#include "ui/battleinfo/timer/TimeInfoController.h"

#include "battle/ActorHelpers.h"
#include "battle/GameValues.h"
#include "battle/TimeManager.h"
#include "battle/effects/EffectCtrl.h"
#include "battle/events/TipEvents.h"
#include "battle/match/MatchTips.h"
#include "core/events/RaiseEvent.h"
#include "core/tasks/SchedularManager.h"
#include "protocol/messages/Enums.h"
#include "ui/battleinfo/timer/PveMissionChangeEvent.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Playback.h"
#include "ui/hud/common/Widgets.h"

namespace Quillory {

TimeInfoController::TimeInfoController(std::shared_ptr<TimeInfoModel> model)
    : m_TimeInfoModel(model ? std::move(model) : std::make_shared<TimeInfoModel>()), mIsPVE(IsPveBattle()) {}

void TimeInfoController::SetUp() {
    ClearTexts();
    SetGuideTipActive(0);
}

// Listens for the events that start, stop or change the clock.
void TimeInfoController::Attach() {
    using Self = TimeInfoController;
    const auto stopClock = [this](const Event&) { m_TimeInfoModel->SetSceneRunning(false); };

    mEvents.Listen(Quillory_ECS_UI_FootBallRoundStart, Bind<&Self::OnFootBallRoundStart>(this));
    mEvents.Listen(Quillory_ECS_UI_FootBallRoundOver, {this, stopClock});
    mEvents.Listen(Quillory_ECS_UI_Player_GameOver, Bind<&Self::OnGameOver>(this));
    // A team has reached the score that wins if it holds it for some time, or has fallen below it.
    mEvents.Listen(Quillory_ECS_UI_DropRushTime, Bind<&Self::OnDropRushTime>(this));
    mEvents.Listen(Quillory_ECS_UI_SceneStart, Bind<&Self::OnSceneStart>(this));
    mEvents.Listen(Quillory_ECS_UI_RoundStartNotify, Bind<&Self::OnRoundStart>(this));
    mEvents.Listen(Quillory_ECS_UI_RoundReadyStartNotify, Bind<&Self::OnRoundReady>(this));
    mEvents.Listen(Quillory_ECS_UI_PveMissionChange, Bind<&Self::OnMission>(this));

    // Keep listening while the window is hidden, so that no pause is missed. Listening again when the window is shown
    // again has no effect.
    mPersistentEvents.Listen(Quillory_ECS_UI_FightGamePause, Bind<&Self::OnFightGamePause>(this));
}

void TimeInfoController::OnHide() {
    auto* schedules = Manager::Get<SchedularManager>();
    if (const auto timer = std::exchange(m_schedule, nullptr); timer && schedules) schedules->RemoveSchedule(timer);
    UIController::OnHide();
}

void TimeInfoController::CloseView() {
    UIController::CloseView();
    isChangeColor = false;
    gfxObj = {};
}

void TimeInfoController::OnFootBallRoundStart(const FootBallRoundStartEvent& event) {
    m_TimeInfoModel->SetSceneRunning(true);
    StartClock(event.endTime);
}

// Clears the final countdown when the game ends. Otherwise, it could still show the last second, because it is updated
// slightly less than once per second.
void TimeInfoController::OnGameOver() {
    m_TimeInfoModel->SetSceneRunning(false);
    HudUtil::Write(m_View->VictoryTimeText, "");
}

void TimeInfoController::OnSceneStart(const SceneStartEvent& event) {
    StartClock(event.endTime);
}

void TimeInfoController::StartClock(int64_t endTime) {
    m_TimeInfoModel->SetEndTime(endTime);
    m_TimeInfoModel->SetSceneStart(true);
    mLastSecondsLeft.reset();
}

void TimeInfoController::OnRoundStart(const RoundStartNotifyEvent& event) {
    if (mIsPVE && m_TimeInfoModel->StartTime == 0) m_TimeInfoModel->SetStartTime(event.startTime);
    StartClock(event.endTime);
}

void TimeInfoController::OnDropRushTime(const DropRushTimeEvent& event) {
    m_TimeInfoModel->SetDropRushtime(event.seconds);
}

void TimeInfoController::OnMission(const PveMissionChangeEvent& event) {
    isGetTarget = event.progress >= event.target;
}

void TimeInfoController::OnRoundReady() {
    pveRoundIndex = 0;
    m_TimeInfoModel->SetSceneStart(false);
    ClearTexts();
}

/// Called when the battle is paused and when it continues. An event that repeats the current state is ignored.
void TimeInfoController::OnFightGamePause(const Event& event) {
    if (!event.evtParam || event.evtParam->bParam == bGamePause) return;
    bGamePause = event.evtParam->bParam;
    const int64_t now = TimeManager::GetServerTime();
    if (bGamePause) {
        nPauseTime = now;
    } else {
        nTotalPauseTime += now - nPauseTime;
        nPauseTime = 0;
    }
}

// Uses doubles, because unchecked times from the server could overflow integers.
int64_t TimeInfoController::GetRestTime() const {
    const TimeInfoModel& clock = *m_TimeInfoModel;
    return ToInt((static_cast<double>(clock.EndTime) - TimeManager::GetServerTime() - clock.DeltaTime) * 0.001);
}

int64_t TimeInfoController::GetServerTimeSinceStart() const {
    const int64_t start = m_TimeInfoModel->StartTime;
    if (start < 1) return -1;
    return ToInt((static_cast<double>(TimeManager::GetServerTime()) - start - nTotalPauseTime) * 0.001);
}

void TimeInfoController::Tick() {
    if (bGamePause || !m_TimeInfoModel->SceneRunning || !m_TimeInfoModel->SceneStart) return;
    const bool isNextSecond = HudUtil::ResetIfElapsed(m_LaterUpdateTime, m_UpdateInternal);
    if (!isNextSecond) return;
    if (mIsPVE) ShowClockTime(static_cast<int32_t>(GetServerTimeSinceStart()));
    else CountDown(static_cast<int32_t>(GetRestTime()));
}

/// Called once per second, except in the monster mode. `secondsLeft` is the time until the round ends.
void TimeInfoController::CountDown(int32_t secondsLeft) {
    ShowClockCountDown(secondsLeft);
    // Announce the last seconds of the round, and the last phase of a football match. Both raise events, whose
    // listeners may close the window.
    ShowSceneCountDown(secondsLeft);
    if (m_View) FootBallRushHour(secondsLeft);
    if (!m_View) return;

    // If a team has reached the necessary score, it wins after `DropRushtime` seconds, unless it loses the lead: then,
    // an event sets this time to 0. If the team would win before the end of the round, show the time until then
    // instead. For the last seconds, `setVictoryTime` replaces the clock with a large countdown.
    const int32_t secondsToVictory = m_TimeInfoModel->DropRushtime;
    if (secondsToVictory > 0) {
        if (secondsToVictory < secondsLeft) ShowClockTime(secondsToVictory);
        setVictoryTime(std::min(secondsLeft, secondsToVictory));
        m_TimeInfoModel->SetDropRushtime(secondsToVictory - 1);
    } else {
        setVictoryTime(secondsLeft);
    }

    // At 0, show a message that the round is over.
    ShowRoundEnd(secondsLeft);
}

void TimeInfoController::ShowClockTime(int32_t seconds) {
    HudUtil::Write(m_View->TimeText, seconds < 1 ? std::string() : HudUtil::ClockText(seconds));
}

/// Shows the time until the round ends, in red if it is short.
void TimeInfoController::ShowClockCountDown(int32_t secondsLeft) {
    ShowClockTime(secondsLeft);
    if (secondsLeft >= 1) ShowRoundTip(secondsLeft);

    // At exactly `changeColorTime`, the clock keeps its colour. This is intended.
    if (secondsLeft == m_View->changeColorTime) return;
    const bool isRed = secondsLeft < m_View->changeColorTime;
    if (isRed == isChangeColor) return;
    isChangeColor = isRed;
    if (m_View->TimeText) m_View->TimeText->SetColor(isRed ? Color{1, 0, 0, 1} : Color::White());
}

/// Announces each of the last seconds of the round, unless a team is about to win before.
void TimeInfoController::ShowSceneCountDown(int32_t secondsLeft) {
    if (BattleValues().isShowFishCountDown || secondsLeft < 1 || secondsLeft >= m_TimeInfoModel->CountDownTime) return;
    HudUtil::PlayVoice("runshTime");
    RaiseEvent(Quillory_ECS_UI_PlayFullAnimation);
}

/// Announces the last phase of a football match once.
void TimeInfoController::FootBallRushHour(int32_t secondsLeft) {
    // The clock is updated slightly less than once per second, so it may skip the second at which the rush hour begins.
    const int32_t rushHour = m_View->footballRushHour;
    const auto previous = std::exchange(mLastSecondsLeft, secondsLeft);
    const bool hasSkipped = previous && *previous > rushHour && secondsLeft < rushHour;
    if (secondsLeft == rushHour || hasSkipped) RaiseEvent(Quillory_ECS_UI_FootBallRushHour);
}

/// For the last seconds before the end, shows a large countdown instead of the clock.
void TimeInfoController::setVictoryTime(int32_t secondsLeft) {
    m_TimeInfoModel->SetVictoryLeftTime(secondsLeft);
    const bool isCountingDown = secondsLeft >= 1 && secondsLeft <= m_TimeInfoModel->VictoryRushTime;
    if (!isCountingDown) return HudUtil::Write(m_View->VictoryTimeText, "");
    HudUtil::Write(m_View->TimeText, "");
    HudUtil::WriteFormat(m_View->VictoryTimeText, "{0}", secondsLeft);
    HudUtil::Replay(m_View->m_kRushTimeAnimation.Get());
}

void TimeInfoController::ClearTexts() {
    HudUtil::Write(m_View->TimeText, "");
    HudUtil::Write(m_View->VictoryTimeText, "");
}

void TimeInfoController::ShowRoundStart(int32_t round) {
    pveRoundIndex = round;
    ShowTimedTip(pveRoundStart);
}

/// Warns the player if the round is nearly over, but its target hasn't been reached.
void TimeInfoController::ShowRoundTip(int32_t secondsLeft) {
    if (pveRoundIndex == 0) return;
    const bool warns = secondsLeft <= m_View->changeColorTime && !isGetTarget;
    HudUtil::Show(m_View->GuideTipRoot, warns);
    if (warns) HudUtil::Write(m_View->GuideTipText, IngameText("PVE_Energy_NotEnough"));
}

/// When the round is over, shows an effect and a message. `ShowRoundEnd2` replaces them after `pveTipShowTime2`
/// seconds.
void TimeInfoController::ShowRoundEnd(int32_t secondsLeft) {
    const bool isTipVisible = m_schedule != nullptr;
    if (secondsLeft != 0 || pveRoundIndex == 0 || isTipVisible) return;
    SetTargetEffectGFX();
    StartTipTimer(Bind<&TimeInfoController::ShowRoundEnd2>(this), m_View->pveTipShowTime2);
    RaiseEvent(ShowTargetTipsEvent{.isShown = true, .text = IngameText("Ingame_PVE_Time_3"), .first = pveRoundIndex});
}

void TimeInfoController::ShowRoundEnd2(float) {
    gfxObj = {};
    RaiseEvent(ShowTargetTipsEvent{.isShown = false});
    ShowTimedTip(pveRoundEnd);
}

/// Shows a message about the current round for `pveTipShowTime` seconds.
void TimeInfoController::ShowTimedTip(const char* keyFormat) {
    if (!m_View) return;
    HudUtil::Show(m_View->GuideTipRoot, true);
    HudUtil::Write(m_View->GuideTipText, IngameText(Format(keyFormat, pveRoundIndex)));
    StartTipTimer(Bind<&TimeInfoController::SetGuideTipActive>(this), m_View->pveTipShowTime);
}

/// Hides the message when its time is over. Despite the name, never shows it.
void TimeInfoController::SetGuideTipActive(float) {
    if (m_View) HudUtil::Show(m_View->GuideTipRoot, false);
    m_schedule = nullptr;
}

/// Shows an effect at a fixed position in the scene.
void TimeInfoController::SetTargetEffectGFX() {
    gfxObj = {};
    gfxObj = PooledObject(gfxPath);
    if (!gfxObj.Get()) return;
    gfxObj->GetTransform().SetPosition({8, 4.238f, 8});
    gfxObj->GetTransform().SetRotation(Quaternion::Euler({-90, 90, 0}));
    if (auto* effect = gfxObj->GetComponent<EffectCtrl>()) effect->Play();
}

void TimeInfoController::StartTipTimer(const ScheduleCallback& callback, int32_t seconds) {
    auto* schedules = Manager::Get<SchedularManager>();
    m_schedule = schedules
                     ? schedules->AddSchedule(callback, /*interval=*/0, static_cast<float>(seconds), /*loop_count=*/1)
                     : nullptr;
}

}  // namespace Quillory
