#include "ui/hud/device/LinkDisplay.h"

#include "core/strings/ParseNumber.h"
#include "core/strings/TextParts.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/profile/TableValues.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/device/FPS.h"

namespace Quillory {

void LinkDisplay::SetUp() {
    const auto* row = Tables().GetGameConfigDataByName("ping_value");
    if (!row) return;
    const auto parts = SplitFields(row->valueStr, '|');
    for (size_t i = 0; i < std::min(parts.size(), m_kPingValues.size()); ++i)
        m_kPingValues[i] = ParseInteger<int32_t>(parts[i]).value_or(0);
}

void LinkDisplay::Attach() {
    mEvents.Listen(Quillory_ECS_UI_RefreshPing, Told<&LinkDisplay::refreshPing>(this));
}

void LinkDisplay::refreshPing(const EvtParam& told) {
    if (!HudUtil::IsDue(m_kLastPingRecordTime, 1)) return;
    const IngameBaseView& view = *m_View;
    const int32_t ping = told.iParam;
    if (view.m_kPingText) view.m_kPingText->SetTextFormat("Ping:{0}", ping);
    const size_t level = ping >= m_kPingValues[2] ? 0 : ping >= m_kPingValues[1] ? 1 : 2;
    const Color color = level < view.m_kPingColorList.size() ? view.m_kPingColorList[level] : Color::White();
    for (size_t i = 0; i < view.m_kPingIconList.size(); ++i) {
        if (const auto& bar = view.m_kPingIconList[i]) bar->SetColor(i <= level ? color : Color::Black());
    }
}

void LinkDisplay::refreshFPS() {
    if (HudUtil::IsDue(m_kLastFPSRecordTime, 1) && m_View->m_kFPSText)
        m_View->m_kFPSText->SetTextFormat("FPS:{0}", FPS::Value());
}

}  // namespace Quillory
