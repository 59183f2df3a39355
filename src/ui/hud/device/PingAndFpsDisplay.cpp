#include "ui/hud/device/PingAndFpsDisplay.h"

#include "ui/hud/common/FPS.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/device/SignalBars.h"

namespace Quillory {

void PingAndFpsDisplay::SetUp() {
    m_kPingValues = HudUtil::PingLimits();
}

void PingAndFpsDisplay::Attach() {
    mEvents.Listen(Quillory_ECS_UI_RefreshPing, Bind<&PingAndFpsDisplay::refreshPing>(this));
}

void PingAndFpsDisplay::refreshPing(const EvtParam& event) {
    if (!HudUtil::ResetIfElapsed(m_kLastPingRecordTime, 1)) return;
    const IngameBaseView& view = *m_View;
    const int32_t ping = event.iParam;
    if (view.m_kPingText) view.m_kPingText->SetTextFormat("Ping:{0}", ping);
    const size_t level = ping >= m_kPingValues[2] ? 0 : ping >= m_kPingValues[1] ? 1 : 2;
    HudUtil::DrawSignal(view.m_kPingIconList, view.m_kPingColorList, level);
}

void PingAndFpsDisplay::refreshFPS() {
    if (HudUtil::ResetIfElapsed(m_kLastFPSRecordTime, 1) && m_View->m_kFPSText)
        m_View->m_kFPSText->SetTextFormat("FPS:{0}", FPS::Value());
}

}  // namespace Quillory
