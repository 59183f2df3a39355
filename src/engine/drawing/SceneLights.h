#pragma once

#include "engine/drawing/FramePlan.h"

namespace Quillory {

class Camera;

/// Returns the shader values for a camera: matrices, sun, nearest other lights, ambient light and fog.
PassValues ValuesOf(const Camera& camera);
/// Returns whether the box is within range of any of the lamps in `values`: the nearest point lights and spotlights.
bool LampsReach(const PassValues& values, const Bounds& box);

}  // namespace Quillory
