#pragma once

#include "engine/drawing/FramePlan.h"

namespace Quillory {

class Camera;

/// Returns a camera's matrices, the sun, the nearest lamps, the ambient light and the fog.
PassValues ValuesOf(const Camera& camera);
/// Returns whether any of the lamps in `values` reaches the box.
bool LampsReach(const PassValues& values, const Bounds& box);

}  // namespace Quillory
