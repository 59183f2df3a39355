#pragma once

#include <array>

#include "ui/hud/common/UIController.h"
#include "ui/hud/views/IngameBaseView.h"

namespace Quillory {

/// Shows the ping, its signal bars and the frame rate. Each is updated at most once per second.
class PingAndFpsDisplay final : public UIController<IngameBaseView> {
private:
    void SetUp() override;
    void Attach() override;
    void Tick() override { refreshFPS(); }

    void refreshPing(const EvtParam& event);
    void refreshFPS();

    /// Ping thresholds in milliseconds; see `HudUtil::PingLimits`.
    std::array<int32_t, 3> m_kPingValues{};
    double m_kLastFPSRecordTime = 0, m_kLastPingRecordTime = 0;
};

}  // namespace Quillory
