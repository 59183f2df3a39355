/*
 * Keeps the list of enabled cameras and converts between world, viewport and screen points. The
 * list lives in the render loop, which also does the drawing. Perspective and orthographic cameras
 * share most of the conversion code, since `HeightAt` hides the difference: it gives the visible
 * height at a depth, and `Aspect` turns that into a width.
 */
#include "engine/render/Camera.h"

#include "engine/application/Screen.h"
#include "engine/render/RenderLoop.h"
#include "engine/render/materials/RenderTexture.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

Camera* Camera::Main() {
    for (Camera* camera : All()) {
        if (camera->Object().Tag() == kMainTag) return camera;
    }
    return nullptr;
}

std::span<Camera* const> Camera::All() {
    return RenderLoop::Get().cameras;
}

std::span<const Ref<Camera>> Camera::RenderOrder() {
    return RenderLoop::Get().renderOrder;
}

void Camera::OnEnable() {
    auto& all = RenderLoop::Get().cameras;
    // Keeps the list sorted by instance ID, so `Main` picks the tagged camera with the lowest ID,
    // regardless of the order of enabling.
    all.insert(std::ranges::upper_bound(all, InstanceId(), {}, &Camera::InstanceId), this);
}

void Camera::OnDisable() {
    std::erase(RenderLoop::Get().cameras, this);
}

void Camera::CopyFrom(const Camera& other) {
    // Assigns only the settings part, so the stack, replacement shader and command lists stay. The
    // render target is shared, not duplicated.
    static_cast<CameraSettings&>(*this) = other;
    GetTransform().SetPositionAndRotation(other.GetTransform().Position(), other.GetTransform().Rotation());
}

int Camera::PixelWidth() const {
    return target ? target->Width() : Screen::Width();
}

int Camera::PixelHeight() const {
    return target ? target->Height() : Screen::Height();
}

float Camera::Aspect() const {
    // Without the cast, 1600 / 900 would be an integer division and give 1 instead of 1.78.
    return aspect > 0 ? aspect : static_cast<float>(PixelWidth()) / PixelHeight();
}

float Camera::HeightAt(float distance) const {
    if (orthographic) return 2 * orthographicSize;
    // At 90 degrees and 10 m, this is 20 m. A negative distance gives a negative height, which is
    // what mirrors points behind the camera.
    return 2 * distance * std::tan(std::clamp(fieldOfView, 1e-3f, 179.0f) / 2 * kDegreesToRadians);
}

Matrix4x4 Camera::WorldToCameraMatrix() const {
    // The transpose of a rotation is its inverse, and the scale of -1 flips z. The translation is
    // added afterwards, as transposing would misplace it.
    Matrix4x4 view = Matrix4x4::TRS({}, GetTransform().Rotation(), {1, 1, -1}).Transposed();
    const Vector3 origin = view.MultiplyVector(-GetTransform().Position());
    for (int axis = 0; axis < 3; ++axis) view(axis, 3) = origin[axis];
    return view;
}

Matrix4x4 Camera::ProjectionMatrix() const {
    // A perspective projection needs a near plane above 0; an orthographic one doesn't.
    const float nearest = orthographic ? nearPlane : std::max(nearPlane, 1e-3f);
    const float farthest = std::max(farPlane, nearest + 0.01f);
    if (!orthographic)
        return Matrix4x4::Perspective(std::clamp(fieldOfView, 1e-3f, 179.0f), Aspect(), nearest, farthest);
    const float top = std::max(orthographicSize, 1e-6f), right = top * Aspect();
    return Matrix4x4::Ortho(-right, right, -top, top, nearest, farthest);
}

Vector3 Camera::WorldToViewportPoint(const Vector3& point) const {
    const Vector3 cameraPoint = GetTransform().InverseTransformDirection(point - GetTransform().Position());
    const float height = HeightAt(cameraPoint.z);
    // A perspective camera sees no area at its own depth, so return the centre instead of dividing
    // by 0.
    if (height == 0) return {0.5f, 0.5f, cameraPoint.z};
    return {0.5f + cameraPoint.x / (height * Aspect()), 0.5f + cameraPoint.y / height, cameraPoint.z};
}

Vector3 Camera::ViewportToWorldPoint(const Vector3& point) const {
    const float height = HeightAt(point.z);
    const Vector3 cameraPoint{(point.x - 0.5f) * height * Aspect(), (point.y - 0.5f) * height, point.z};
    return GetTransform().Position() + GetTransform().TransformDirection(cameraPoint);
}

Vector3 Camera::ViewportToScreenPoint(const Vector3& point) const {
    return {point.x * PixelWidth(), point.y * PixelHeight(), point.z};
}

Vector3 Camera::ScreenToViewportPoint(const Vector3& point) const {
    return {point.x / PixelWidth(), point.y / PixelHeight(), point.z};
}

Ray Camera::ScreenPointToRay(Vector2 pixel) const {
    return ViewportPointToRay({pixel.x / PixelWidth(), pixel.y / PixelHeight()});
}

Ray Camera::ViewportPointToRay(Vector2 point) const {
    // Don't calculate the direction from two points in the world. Far from the origin, their difference would be too
    // inaccurate.
    const float spread = orthographic ? 0 : HeightAt(1);
    // Offset at a depth of 1 m. With a spread of 0, all orthographic rays are parallel.
    const Vector3 along{(point.x - 0.5f) * spread * Aspect(), (point.y - 0.5f) * spread, 1};
    return {ViewportToWorldPoint({point.x, point.y, nearPlane}), GetTransform().TransformDirection(along)};
}

void Camera::AddCommandList(CameraEvent event, std::shared_ptr<CommandList> list) {
    if (list) mLists.push_back({event, std::move(list)});
}

void Camera::RemoveCommandList(CameraEvent event, const CommandList* list) {
    std::erase_if(mLists, [&](const TimedList& timed) { return timed.event == event && timed.list.get() == list; });
}

void Camera::Render() {
    RenderLoop::Get().RenderNow(*this);
}

REGISTER_COMPONENT(Camera)
REGISTER_COMPONENT(Bloom)

}  // namespace Quillory
