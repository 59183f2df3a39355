#include "ui/hud/device/SignalBars.h"

#include "core/strings/ParseNumber.h"
#include "core/strings/StringFunctions.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/profile/TableValues.h"

namespace Quillory::HudUtil {

std::array<int32_t, 3> PingLimits() {
    std::array<int32_t, 3> limits{};
    const auto* row = Tables().GetGameConfigDataByName("ping_value");
    if (!row) return limits;
    const auto parts = SplitFields(row->valueStr, '|');
    for (size_t i = 0; i < std::min(parts.size(), limits.size()); ++i)
        limits[i] = ParseInteger<int32_t>(parts[i]).value_or(0);
    return limits;
}

void DrawSignal(std::span<const Ref<Image>> bars, std::span<const Color> colors, size_t level) {
    const Color color = level < colors.size() ? colors[level] : Color::White();
    for (size_t i = 0; i < bars.size(); ++i) {
        if (bars[i]) bars[i]->SetColor(i <= level ? color : Color::Black());
    }
}

}  // namespace Quillory::HudUtil
