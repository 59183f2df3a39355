#pragma once

#include "engine/drawing/FramePlan.h"

namespace Quillory {

class Camera;

/// Returns the values for a camera's picture: matrices, sun, nearest lamps, ambient light and fog.
PassValues ValuesOf(const Camera& camera);
/// Returns whether any of the lamps in `values` reaches the box.
bool LampsReach(const PassValues& values, const Bounds& box);

}  // namespace Quillory
