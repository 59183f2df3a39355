#include "engine/input/Touches.h"
#include "engine/render/Camera.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/Transform.h"
#include "engine/time/Time.h"
#include "engine/ui/pointer/PointerInput.h"

namespace Quillory {

/// Pans the camera with one finger, and zooms it with two.
class CameraTouchMove final : public Component {
public:
    /// `distance`: distance from the start position in metres, changed by pinching. `scaleFactor`: pinch sensitivity.
    float distance = 10, minDistance = 5, maxDistance = 30, scaleFactor = 1;
    float sensitive = 10;
    /// Limits of the pan, along the camera's own axes.
    float xMin = -100, xMax = 100, zMin = -100, zMax = 100;
    /// Not used.
    bool useMouse = true;

    FIELDS(CameraTouchMove, distance, minDistance, maxDistance, scaleFactor, sensitive, xMin, xMax, zMin, zMax,
           useMouse)

protected:
    void Start() override {
        m_Camera = GetComponent<Camera>();
        m_CameraStartPos = GetTransform().Position();
    }

    void Update() override {
        const auto touches = Touches::All();
        if (touches.size() == 1) HandleOneFinger(touches[0]);
        else if (touches.size() == 2) HandleTwoFingers(touches[0], touches[1]);
    }

    void LateUpdate() override {
        GetTransform().SetPosition(m_CameraStartPos + m_CameraOffset - GetTransform().Forward() * distance);
    }

private:
    static bool IsOverUI(const Touch& touch) { return PointerInput::IsPointerOverUI(touch.fingerId); }

    void HandleOneFinger(const Touch& touch) {
        // The gesture also starts if the second of two fingers was lifted.
        const bool isNewGesture = !m_IsSingleFinger || touch.phase == TouchPhase::Began;
        m_IsSingleFinger = true;
        if (isNewGesture) {
            m_IsSelectUI = IsOverUI(touch);
            lastSingleTouchPosition = touch.position;
        }
        if (touch.phase == TouchPhase::Moved && !m_IsSelectUI && m_Camera) Pan(touch.position);
    }

    /// Moves the camera horizontally, against the movement of the finger, so that the scene follows the finger.
    void Pan(Vector2 to) {
        const Vector2 from = lastSingleTouchPosition;
        lastSingleTouchPosition = to;

        // For a point behind the camera, left and right are swapped, and so are up and down.
        constexpr float kBehindCamera = -1;
        const Vector3 offset = m_Camera->ScreenToWorldPoint({to.x, to.y, kBehindCamera}) -
                               m_Camera->ScreenToWorldPoint({from.x, from.y, kBehindCamera});
        const Vector3 moved = m_CameraOffset + Vector3{offset.x, 0, offset.z} * sensitive;

        // The limits are along the camera's own axes.
        Vector3 local = GetTransform().InverseTransformDirection(moved);
        local.x = std::min(std::max(local.x, xMin), xMax);
        local.z = std::min(std::max(local.z, zMin), zMax);
        m_CameraOffset = GetTransform().TransformDirection(local);
        m_CameraOffset.y = 0;
    }

    void HandleTwoFingers(const Touch& first, const Touch& second) {
        const float fingerDistance = Distance(first.position, second.position);
        // Check the phase as well: both fingers may touch the screen in the same frame.
        const bool isNewGesture = m_IsSingleFinger || second.phase == TouchPhase::Began;
        m_IsSingleFinger = false;
        if (isNewGesture) {
            m_IsSelectUI = IsOverUI(first) || IsOverUI(second);
            mLastFingerDistance = fingerDistance;
        }
        if (m_IsSelectUI || (first.phase != TouchPhase::Moved && second.phase != TouchPhase::Moved)) return;

        // Spreading the fingers moves the camera closer. At a higher frame rate, the same gesture moves it less.
        const float spread = fingerDistance - mLastFingerDistance;
        mLastFingerDistance = fingerDistance;
        const float nearer = spread * scaleFactor * Time::DeltaTime();
        distance = std::min(std::max(distance - nearer, minDistance), maxDistance);
    }

    Ref<Camera> m_Camera;
    Vector3 m_CameraStartPos, m_CameraOffset;
    Vector2 lastSingleTouchPosition;
    /// Distance between the two fingers in pixels.
    float mLastFingerDistance = 0;
    bool m_IsSingleFinger = false, m_IsSelectUI = false;
};

REGISTER_COMPONENT(CameraTouchMove)

}  // namespace Quillory
