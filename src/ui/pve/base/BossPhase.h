#pragma once

#include "ui/hud/common/UIController.h"
#include "ui/pve/base/IngamePVEBaseView.h"

namespace Quillory {
struct HpChangeEvent;
struct KillInfoEvent;
struct PVE2BossBornEvent;
}  // namespace Quillory

namespace Quillory::IngamePVEBaseWindowController {

/// Shows warnings, and the boss's health bar and countdown. These replace the clock.
class BossPhase final : public UIController<IngamePVEBaseView> {
public:
    /// Formats a time for the boss's countdown, such as "01:15.43".
    static std::string _formatBossCountDownTime(int64_t milliseconds);

private:
    /// Remaining milliseconds of a boss fight at which the final effect is shown.
    static constexpr int64_t kOvertimeMs = 3500;

    void SetUp() override;
    void Attach() override;
    void Tick() override;

    /// If the player has joined during a boss fight, finds the boss and shows its health bar.
    void _checkSceneState();
    void OnBossBorn(const PVE2BossBornEvent& event);
    /// Replaces the clock with the boss's health bar and countdown.
    void _OnBossBorn(int64_t index);
    void OnHpChange(const HpChangeEvent& event);
    /// Updates the health bar if the actor with this index is a boss.
    void RefreshBossHp(int64_t index);
    /// Hides the boss's health bar, and shows the clock again.
    void _OnBossDead();
    void OnKill(const KillInfoEvent& kill);
    void OnBossDied();
    void OnPause(const Event& event);
    /// Returns whether the boss's health bar is visible. It is shown when the warning closes, or when the boss appears.
    bool IsHealthBarVisible() const;
    /// Shows the effect for the last seconds of a boss fight, once per fight.
    void _checkBossFightOvertimeGfx(int64_t leftMs);

    /// Shows a warning that a boss or a wave of monsters is coming. `CloseBossWarning` or `CloseGroupWarning` hides it.
    void OnWarning(const Event& event);
    void CloseBossWarning(float);
    void CloseGroupWarning(float);

    std::string _BossFightCountDownLabelNormal, _BossFightCountDownLabelRed;
    /// Total length of all pauses before the current boss appeared, in milliseconds.
    int64_t _BossFightStartPauseTimeMS = 0;
    /// Total length of all pauses since the current boss appeared, in milliseconds.
    int64_t _fightGamePauseTime = 0;
    /// Server time, in milliseconds, at which the current pause started; 0 if the battle isn't paused.
    int64_t _fightGamePauseStartTime = 0;
    bool isGamePause = false;
    bool _bossFightOvertimeGfxPlayed = false;
};

}  // namespace Quillory::IngamePVEBaseWindowController
