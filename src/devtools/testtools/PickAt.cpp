#include "devtools/testtools/PickAt.h"

#include "engine/render/Camera.h"
#include "engine/scene/Layers.h"

namespace Quillory::TestTools {

uint32_t DefaultRaycastLayers() {
    return ~Layers::Mask({"Ignore Raycast"});
}

std::optional<RaycastHit> PickAt(Vector2 pixel, float length, uint32_t layers) {
    const Camera* camera = Camera::Main();
    if (!camera) return std::nullopt;
    const Ray ray = camera->ScreenPointToRay(pixel);
    RaycastHit hit;
    return Physics::Raycast(ray.origin, ray.direction, length, {layers}, &hit) ? std::optional(hit) : std::nullopt;
}

}  // namespace Quillory::TestTools
