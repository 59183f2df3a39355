#pragma once

#include "ui/hud/common/UIController.h"
#include "ui/pve/base/IngamePVEBaseView.h"

namespace Quillory::IngamePVEBaseWindowController {

/// Shows the player's number of kills, and a badge when it reaches certain values.
class KillBroadcast final : public UIController<IngamePVEBaseView> {
public:
    struct Thresholds {
        /// The kill counts that earn a badge, such as 10, 50 and 100. Despite the name, only used up to 100 kills.
        std::vector<int32_t> _killCountBroadcast0_1000;
        /// After 100 kills, each multiple of this number earns a badge. 0 for no badges.
        int32_t _killCountBroadcast1000_10000 = 0;
        /// Replaces `_killCountBroadcast1000_10000` after 10,000 kills.
        int32_t _killCountBroadcast10000 = 0;

        /// Returns the first kill count above `count` that earns a badge; 0 if there is none. If `count` is at most
        /// 100, only searches `_killCountBroadcast0_1000`, so the result for the last value in this list is 0.
        int64_t DetermineNextBroadcastThreshold(int32_t count) const;
    };

private:
    /// Seconds between two checks of the number of kills.
    static constexpr double _updateKillCountInterval = 0.5;

    void SetUp() override;
    void Attach() override;
    void Tick() override;

    /// Hides the badge when its time is up.
    void RefreshKillCombo();
    void _updateKillCount();
    /// Called when the number of kills has changed. Shows a badge if the player has earned one. If there were several
    /// new kills, they may have earned more than one badge; only the first one is shown.
    void RegisterKill();
    /// Shows the badge for `_nextBroadcastKillCount`.
    void BroadcastKillCount();

    Thresholds mThresholds;
    std::string _killBroadcastTitleTextFormat = "{0}已经达成<color=orange>{1}</color>连杀";
    /// The displayed number of kills.
    int32_t _lastKillCount = 0;
    /// The kill count that earns the next badge. If it is 0, the next kill determines it again.
    int64_t _nextBroadcastKillCount = 0;
    /// Game time at which the number of kills was last checked.
    double _lastUpdateKillCountTime = 0;
    /// Seconds until the badge disappears.
    float _killComboTimer = 0;
};

}  // namespace Quillory::IngamePVEBaseWindowController
