#pragma once

#include "ui/hud/common/UIController.h"
#include "ui/pve/base/IngamePVEBaseView.h"

namespace Quillory::IngamePVEBaseWindowController {

/// Shows the player's number of kills, and a badge when it reaches certain values.
class KillBroadcast final : public UIController<IngamePVEBaseView> {
public:
    struct Thresholds {
        /// Kill counts that earn a badge. Despite the name, only used for the first 100 kills.
        std::vector<int32_t> _killCountBroadcast0_1000;
        /// Number of kills between badges: the first value applies after 100 kills, the second after 10,000.
        int32_t _killCountBroadcast1000_10000 = 0, _killCountBroadcast10000 = 0;

        /// Returns the next kill count that earns a badge; 0 if there is none.
        int64_t DetermineNextBroadcastThreshold(int32_t count) const;
    };

private:
    static constexpr double _updateKillCountInterval = 0.5;

    void SetUp() override;
    void Attach() override;
    void Tick() override;

    void RefreshKillCombo();
    void _updateKillCount();
    void RegisterKill();
    void BroadcastKillCount();

    Thresholds mThresholds;
    std::string _killBroadcastTitleTextFormat = "{0}已经达成<color=orange>{1}</color>连杀";
    int32_t _lastKillCount = 0;
    int64_t _nextBroadcastKillCount = 0;
    double _lastUpdateKillCountTime = 0;
    float _killComboTimer = 0;
};

}  // namespace Quillory::IngamePVEBaseWindowController
