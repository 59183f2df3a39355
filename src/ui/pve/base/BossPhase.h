#pragma once

#include "ui/hud/common/UIController.h"
#include "ui/pve/base/IngamePVEBaseView.h"

namespace Quillory {
struct HpChangeEvent;
struct KillInfoEvent;
struct PVE2BossBornEvent;
}  // namespace Quillory

namespace Quillory::IngamePVEBaseWindowController {

/// Shows warnings, and a boss's health bar with its countdown. They replace the clock.
class BossPhase final : public UIController<IngamePVEBaseView> {
public:
    /// Formats a time for the boss's countdown, such as "01:15.43".
    static std::string _formatBossCountDownTime(int64_t milliseconds);

private:
    static constexpr int64_t kOvertimeMs = 3500;

    void SetUp() override;
    void Attach() override;
    void Tick() override;

    /// If the player joins during a boss fight, finds the boss and shows its bar.
    void _checkSceneState();
    void OnBossBorn(const PVE2BossBornEvent& event);
    void _OnBossBorn(int64_t index);
    void OnHpChange(const HpChangeEvent& event);
    void RefreshBossHp(int64_t index);
    void _OnBossDead();
    void OnKill(const KillInfoEvent& kill);
    void OnBossGone();
    void OnPause(const Event& event);
    bool IsBarUp() const;
    void _checkBossFightOvertimeGfx(int64_t leftMs);

    void OnWarning(const Event& event);
    void CloseBossWarning(float);
    void CloseGroupWarning(float);

    std::string _BossFightCountDownLabelNormal, _BossFightCountDownLabelRed;
    /// `_BossFightStartPauseTimeMS` is how long the battle was paused before this boss appeared, `_fightGamePauseTime`
    /// how long it was paused since then. Both are in milliseconds.
    int64_t _BossFightStartPauseTimeMS = 0, _fightGamePauseTime = 0;
    /// Start of the current pause (server time in milliseconds); 0 if there is none.
    int64_t _fightGamePauseStartTime = 0;
    bool isGamePause = false;
    bool _bossFightOvertimeGfxPlayed = false;
};

}  // namespace Quillory::IngamePVEBaseWindowController
