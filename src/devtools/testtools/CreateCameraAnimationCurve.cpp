#include "battle/weapons/camera/CameraAnimationInfo.h"
#include "engine/input/Keyboard.h"
#include "engine/input/Mouse.h"
#include "engine/render/Camera.h"
#include "engine/scene/ComponentClass.h"
#include "engine/time/Time.h"

namespace Quillory::TestTools {

/// Previews a camera animation. The keyboard moves the player, and the mouse turns the view.
class CreateCameraAnimationCurve final : public Component {
public:
    /// Minimum height of the camera above the player's feet.
    float minYAdd = 0.1f;
    /// Distance of the camera behind the crosshair.
    float cameraDist = 4;
    /// Position of the crosshair relative to the player. The camera looks at the crosshair.
    Vector3 cameraOffset{0.22f, 0.88f, 0.25f};
    CameraAnimationInfo cameraAnimationInfo;
    /// Duration of the animation in seconds.
    float timer = 1;
    /// Time in seconds at which the animation started.
    float startTime = 0;
    bool isPlaying = false;
    Ref<Camera> mainCamera;
    Ref<SceneObject> CorssHair;
    Ref<Transform> player;
    /// Pitch and yaw of the view in degrees.
    Vector3 eulerAngle;
    FIELDS(CreateCameraAnimationCurve, minYAdd, cameraDist, cameraOffset, cameraAnimationInfo, timer, startTime,
           isPlaying, mainCamera, CorssHair, player, eulerAngle)

    /// Places the camera behind the crosshair, after the developer's input has moved the player and turned the view.
    void SetCameraPos() {
        ApplyInput();
        const bool animationSetsPitch = cameraAnimPosOffset.SquaredLength() > 0.1f;
        if (animationSetsPitch) {
            // Look from the animated position, which is relative to the crosshair, to the crosshair.
            eulerAngle.x = DeltaAngle(0, Quaternion::LookRotation(-cameraAnimPosOffset).EulerAngles().x);
        }
        const Vector3 back = -(Quaternion::Euler(eulerAngle) * Vector3::Forward());
        float dist = cameraDist + cameraAnimDisOffset;
        // The crosshair is `cameraOffset.y` metres above the player's feet, and the camera at least `minYAdd` metres.
        // If the camera would be lower, move it along its line of sight to the point at this height.
        const float height = dist * back.y + cameraOffset.y;
        if (back.y != 0 && minYAdd > height) dist = (minYAdd - cameraOffset.y) / back.y;
        CorssHair->GetTransform().SetLocalPosition(cameraOffset);
        mainCamera->GetTransform().SetForward(-back);
        mainCamera->GetTransform().SetPosition(CorssHair->GetTransform().Position() + back * dist);
    }

protected:
    void Update() override {
        SetCameraPos();
        if (isPlaying) PlayCurve();
    }

private:
    /// Returns 1 if the first key is pressed, -1 if only the second one is, otherwise 0.
    static float KeyAxis(KeyCode first, KeyCode second) {
        return Keyboard::IsDown(first) ? 1 : Keyboard::IsDown(second) ? -1 : 0;
    }

    void ApplyInput() {
        constexpr float kSpeed = 3, kDegreesPerPixel = 0.1f;
        const Vector3 direction{KeyAxis(KeyCode::D, KeyCode::A), KeyAxis(KeyCode::Q, KeyCode::E),
                                -KeyAxis(KeyCode::S, KeyCode::W)};
        player->Translate(direction.Normalized() * kSpeed * Time::DeltaTime());
        const bool looks = Mouse::IsDown(MouseButton::Left) || Mouse::IsDown(MouseButton::Right);
        const Vector2 turn = looks ? Mouse::Delta() * kDegreesPerPixel : Vector2();
        eulerAngle.x = std::clamp(std::fmod(eulerAngle.x - turn.y, 360.0f), -45.0f, 60.0f);
        eulerAngle.y = std::fmod(eulerAngle.y + turn.x, 360.0f);
        player->SetEulerAngles({0, eulerAngle.y, 0});
    }

    /// Moves the camera along the animation's curves, or ends the animation. `SetCameraPos` applies the result in the
    /// next frame.
    void PlayCurve() {
        const float t = static_cast<float>(Time::Now() - startTime) / timer;
        const bool isOver = !(t <= 1);  // Also true for NaN, the result of 0 / 0.
        if (isOver) {
            isPlaying = false;
            cameraAnimPosOffset = {};
            cameraAnimDisOffset = disOffest = 0;
            return;
        }
        const CameraAnimationInfo& info = cameraAnimationInfo;
        const Vector3 position{info.posX.Evaluate(t), info.posY.Evaluate(t), info.posZ.Evaluate(t)};
        const Vector3 fromCrosshair = position - cameraOffset;
        // The camera keeps the field of view when the animation ends.
        if (!info.fieldOfView.Keys().empty()) mainCamera->fieldOfView = info.fieldOfView.Evaluate(t);
        // If the animation locks the rotation, its position also determines the pitch of the view.
        cameraAnimPosOffset = info.isLockRotation ? fromCrosshair : Vector3();
        // At first, the camera keeps its own distance from the crosshair. It then changes as much as in the animation.
        if (disOffest == 0) disOffest = fromCrosshair.Length();
        cameraAnimDisOffset = fromCrosshair.Length() - disOffest;
    }

    /// Position of the animated camera relative to the crosshair. Zero unless the animation locks the rotation.
    Vector3 cameraAnimPosOffset;
    /// How much farther from the crosshair the camera is than at the start of the animation.
    float cameraAnimDisOffset = 0;
    /// Distance of the animated camera from the crosshair at the start of the animation.
    float disOffest = 0;
};

REGISTER_COMPONENT(CreateCameraAnimationCurve)

}  // namespace Quillory::TestTools
