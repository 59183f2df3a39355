#pragma once

#include <array>

#include "ui/hud/common/UIController.h"
#include "ui/hud/views/IngameBaseView.h"

namespace Quillory {

/// Shows the ping with its bars, and the frame rate; each changes once a second at most.
class LinkDisplay final : public UIController<IngameBaseView> {
private:
    void SetUp() override;
    void Attach() override;
    void Tick() override { refreshFPS(); }

    void refreshPing(const EvtParam& told);
    void refreshFPS();

    /// The pings in milliseconds from which the link is good, middling and bad.
    std::array<int32_t, 3> m_kPingValues{};
    double m_kLastFPSRecordTime = 0, m_kLastPingRecordTime = 0;
};

}  // namespace Quillory
