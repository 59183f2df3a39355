#pragma once

#include "ui/hud/common/UIController.h"
#include "ui/pve/base/IngamePVEBaseView.h"

namespace Quillory {
struct HpChangeEvent;
struct KillInfoEvent;
struct PVE2BossBornEvent;
}  // namespace Quillory

namespace Quillory::IngamePVEBaseWindowController {

/// What takes the place of the clock: the warnings, and a boss's bar with its count-down.
class BossPhase final : public UIController<IngamePVEBaseView> {
public:
    /// A time as the boss's count-down shows it: "01:15.43".
    static std::string _formatBossCountDownTime(int64_t milliseconds);

private:
    static constexpr int64_t kOvertimeMs = 3500;

    void SetUp() override;
    void Attach() override;
    void Tick() override;

    /// Finds the boss of a battle that was entered in mid-fight.
    void _checkSceneState();
    void OnBossBorn(const PVE2BossBornEvent& told);
    void _OnBossBorn(int64_t index);
    void OnHpChange(const HpChangeEvent& told);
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
    /// Milliseconds of pause ahead of this boss, and since he came.
    int64_t _BossFightStartPauseTimeMS = 0, _fightGamePauseTime = 0;
    /// When the pause began, in milliseconds of the server's clock; 0 outside a pause.
    int64_t _fightGamePauseStartTime = 0;
    bool isGamePause = false;
    bool _bossFightOvertimeGfxPlayed = false;
};

}  // namespace Quillory::IngamePVEBaseWindowController
