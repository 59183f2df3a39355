/*
 * Keeps a list of the enabled cameras, from which the main one is chosen, and projects world
 * points to pixels.
 */
#include "engine/view/Camera.h"

#include "engine/application/Screen.h"
#include "engine/base/Runtime.h"
#include "engine/math/Numbers.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

namespace {

struct Cameras {
    std::vector<Camera*> active;
};

}  // namespace

Camera* Camera::Main() {
    const auto& active = Runtime::State<Cameras>().active;
    // Among cameras of equal depth, the one enabled first wins.
    const auto main = std::min_element(active.begin(), active.end(),
                                       [](const Camera* a, const Camera* b) { return a->depth < b->depth; });
    return main == active.end() ? nullptr : *main;
}

void Camera::OnEnable() {
    Runtime::State<Cameras>().active.push_back(this);
}

void Camera::OnDisable() {
    std::erase(Runtime::State<Cameras>().active, this);
}

Vector3 Camera::WorldToScreenPoint(const Vector3& point) const {
    const Vector3 seen = GetTransform().InverseTransformDirection(point - GetTransform().Position());
    const auto width = static_cast<float>(Screen::Width()), height = static_cast<float>(Screen::Height());
    // A point in the camera's own plane has no projection, and the division below would fail.
    if (seen.z == 0) return {width / 2, height / 2, 0};
    // With a height of 1080 and a field of view of 90 degrees, one unit at distance 10 covers 54
    // pixels.
    const float scale = height / 2 / std::tan(fieldOfView / 2 * kDegreesToRadians) / seen.z;
    return {width / 2 + seen.x * scale, height / 2 + seen.y * scale, seen.z};
}

REGISTER_COMPONENT(Camera)

}  // namespace Quillory
