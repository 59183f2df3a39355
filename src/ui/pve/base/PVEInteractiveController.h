#pragma once

#include "ui/pve/base/BossPhase.h"
#include "ui/pve/base/KillBroadcast.h"

namespace Quillory {
struct PVE2CrossHairEvent;
}

namespace Quillory::IngamePVEBaseWindowController {

/// Manages the buttons, the clock, boss fights and the kill count. Creating it starts the level's waves of monsters.
class InteractiveController final : public UIController<IngamePVEBaseView> {
public:
    void OnHide() override;

private:
    void SetUp() override;
    void Attach() override;
    void Tick() override;

    static void StartLevel(GameEntity& scene);
    /// Returns the number of seconds since the battle started, according to the logic clock in `SceneTimeComponent`.
    static int64_t GetServerTimeSinceStart();
    /// Updates the clock or, during a boss fight, the boss's countdown. `sinceStart` is the time in seconds since the
    /// battle started.
    void ShowClockTime(int64_t sinceStart);
    void RefreshFPS();
    void OnScore();
    void OnCrossHair(const PVE2CrossHairEvent& event);

    void _onSettings();
    void _onJump();
    void _onReload();

    BossPhase mBoss;
    KillBroadcast mKills;
    double _kLastFPSRecordTime = 0;
};

}  // namespace Quillory::IngamePVEBaseWindowController
