#pragma once

#include "engine/drawing/FramePlan.h"

namespace Quillory {

class Camera;

/// A camera's matrices, with the sun, the lamps nearest to it, the ambient light and the fog.
PassValues ValuesOf(const Camera& camera);
/// Whether one of those lamps reaches into the box.
bool LampsReach(const PassValues& values, const Bounds& box);

}  // namespace Quillory
