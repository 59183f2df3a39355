#pragma once

#include <optional>

#include "engine/physics/Physics.h"

namespace Quillory::TestTools {

/// Returns all layers except "Ignore Raycast".
uint32_t DefaultRaycastLayers();
/// Casts a ray through a pixel of the main camera's image, and returns the closest hit. Nullopt if nothing is hit or
/// there is no camera.
std::optional<RaycastHit> PickAt(Vector2 pixel, float length = 1e5f, uint32_t layers = DefaultRaycastLayers());

}  // namespace Quillory::TestTools
