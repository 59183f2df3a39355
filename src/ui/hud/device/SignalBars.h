#pragma once

#include <array>
#include <span>

#include "engine/ui/graphics/Image.h"

namespace Quillory::HudUtil {

/// Returns the lowest values that count as a good, a medium and a bad ping, in milliseconds.
std::array<int32_t, 3> PingLimits();
/// Lights the signal bars up to `level`, in the colour of that level. Level 0 is the worst.
void DrawSignal(std::span<const Ref<Image>> bars, std::span<const Color> colors, size_t level);

}  // namespace Quillory::HudUtil
