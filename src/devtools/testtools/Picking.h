#pragma once

#include <optional>

#include "engine/physics/Physics.h"

namespace Quillory::TestTools {

/// Returns all layers except "Ignore Raycast".
uint32_t DefaultRaycastLayers();
/// Returns the closest hit under a pixel of the main camera's image. Nullopt if there is none, or no camera.
std::optional<RaycastHit> PickAt(Vector2 pixel, float length = 1e5f, uint32_t layers = DefaultRaycastLayers());

}  // namespace Quillory::TestTools
