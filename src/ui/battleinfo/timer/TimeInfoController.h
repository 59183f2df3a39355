#pragma once

#include <memory>
#include <optional>

#include "assets/pools/PoolHandle.h"
#include "battle/events/RoundEvents.h"
#include "core/events/Subscriptions.h"
#include "core/tasks/Schedule.h"
#include "ui/battleinfo/timer/IngameTopBattleInfoView.h"
#include "ui/hud/common/UIController.h"
#include "ui/hud/models/TimeInfoModel.h"

namespace Quillory {

struct PveMissionChangeEvent;

/// Updates the clock once per second. Counts down to the end of the round; in the monster mode, counts up from the
/// start of the battle.
class TimeInfoController final : public UIController<IngameTopBattleInfoView> {
public:
    explicit TimeInfoController(std::shared_ptr<TimeInfoModel> model);

    void OnHide() override;
    void CloseView() override;

    /// Starts showing messages about the given round of the monster mode.
    void ShowRoundStart(int32_t round);

    /// Returns the number of seconds until the round ends, rounded towards 0.
    int64_t GetRestTime() const;
    /// Returns the number of seconds since the battle started, excluding pauses, rounded towards 0. Returns -1 before
    /// the start.
    int64_t GetServerTimeSinceStart() const;

private:
    static constexpr double m_UpdateInternal = 1;
    static constexpr const char* pveRoundStart = "Ingame_PVE_RoundStart_{0}";
    static constexpr const char* pveRoundEnd = "Ingame_PVE_RoundEnd_{0}";
    static constexpr const char* gfxPath = "PrefabManagement/High/GFX/Effect_Buff_energy4";

    void SetUp() override;
    void Attach() override;
    void Tick() override;

    void OnFootBallRoundStart(const FootBallRoundStartEvent& event);
    void OnGameOver();
    void OnSceneStart(const SceneStartEvent& event);
    void OnRoundStart(const RoundStartNotifyEvent& event);
    void StartClock(int64_t endTime);
    void OnDropRushTime(const DropRushTimeEvent& event);
    void OnMission(const PveMissionChangeEvent& event);
    void OnRoundReady();
    void OnFightGamePause(const Event& event);

    void CountDown(int32_t secondsLeft);
    void ShowClockTime(int32_t seconds);
    void ShowClockCountDown(int32_t secondsLeft);
    void ShowSceneCountDown(int32_t secondsLeft);
    void FootBallRushHour(int32_t secondsLeft);
    void setVictoryTime(int32_t secondsLeft);
    void ClearTexts();

    void ShowRoundTip(int32_t secondsLeft);
    void ShowRoundEnd(int32_t secondsLeft);
    void ShowRoundEnd2(float);
    void ShowTimedTip(const char* keyFormat);
    void SetGuideTipActive(float);
    void SetTargetEffectGFX();
    void StartTipTimer(const ScheduleCallback& callback, int32_t seconds);

    const std::shared_ptr<TimeInfoModel> m_TimeInfoModel;
    const bool mIsPVE;
    double m_LaterUpdateTime = 0;
    std::optional<int32_t> mLastSecondsLeft;
    bool isChangeColor = false;

    bool bGamePause = false;
    /// `nPauseTime` is the server time at which the current pause started; `nTotalPauseTime` is the total length of
    /// earlier pauses. Both are in milliseconds.
    int64_t nPauseTime = 0, nTotalPauseTime = 0;

    /// Round of the monster mode for which messages are shown; 0 if none.
    int32_t pveRoundIndex = 0;
    bool isGetTarget = false;
    std::shared_ptr<Schedule> m_schedule;
    PooledObject gfxObj;
};

}  // namespace Quillory
