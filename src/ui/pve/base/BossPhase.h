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
    static constexpr int64_t kOvertimeMs = 3500;

    void SetUp() override;
    void Attach() override;
    void Tick() override;

    /// If the player has joined during a boss fight, finds the boss and shows its health bar.
    void _checkSceneState();
    void OnBossBorn(const PVE2BossBornEvent& event);
    void _OnBossBorn(int64_t index);
    void OnHpChange(const HpChangeEvent& event);
    void RefreshBossHp(int64_t index);
    void _OnBossDead();
    void OnKill(const KillInfoEvent& kill);
    void OnBossDied();
    void OnPause(const Event& event);
    bool IsHealthBarVisible() const;
    void _checkBossFightOvertimeGfx(int64_t leftMs);

    void OnWarning(const Event& event);
    void CloseBossWarning(float);
    void CloseGroupWarning(float);

    std::string _BossFightCountDownLabelNormal, _BossFightCountDownLabelRed;
    /// Total length of all pauses in milliseconds: `_BossFightStartPauseTimeMS` until this boss appeared,
    /// `_fightGamePauseTime` since then.
    int64_t _BossFightStartPauseTimeMS = 0, _fightGamePauseTime = 0;
    /// Server time, in milliseconds, at which the current pause started; 0 if the battle isn't paused.
    int64_t _fightGamePauseStartTime = 0;
    bool isGamePause = false;
    bool _bossFightOvertimeGfxPlayed = false;
};

}  // namespace Quillory::IngamePVEBaseWindowController
