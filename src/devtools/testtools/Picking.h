#pragma once

#include <optional>

#include "engine/physics/Physics.h"

namespace Quillory::TestTools {

/// Every layer but that which rays ignore.
uint32_t DefaultRaycastLayers();
/// What the main camera shows at that pixel; none without one.
std::optional<RaycastHit> PickAt(Vector2 pixel, float length = 1e5f, uint32_t layers = DefaultRaycastLayers());

}  // namespace Quillory::TestTools
