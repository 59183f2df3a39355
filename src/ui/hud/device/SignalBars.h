#pragma once

#include <array>
#include <span>

#include "engine/ui/graphics/Image.h"

namespace Quillory::HudUtil {

/// The pings in milliseconds from which the link is good, middling and bad.
std::array<int32_t, 3> PingLimits();
/// Lights the bars of the signal up to `level`, 0 being the worst, in the colour of that level.
void DrawSignal(std::span<const Ref<Image>> bars, std::span<const Color> colors, size_t level);

}  // namespace Quillory::HudUtil
