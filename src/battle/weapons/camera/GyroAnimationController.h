#pragma once

#include "engine/animation/Animator.h"
#include "engine/math/Vector.h"

namespace Quillory {

/// The device's gyroscope, which is turned on when it is first read. All values are zero if there is none.
namespace DeviceRotation {

bool HasGyroscope();
void InitGyro();
/// Returns the orientation of the device as Euler angles in degrees, in the engine's coordinate system.
Vector3 GetEuler();
Vector3 GetRateUnbiased();

}  // namespace DeviceRotation

/// Pans a camera when the device is tilted: sets the parameter "AxisX" of an animator.
class GyroAnimationController final : public Component {
public:
    Ref<Animator> m_cameraPanAnimator;
    /// Maximum tilt in degrees. Larger ones are ignored.
    float m_fAngleRange = 45;
    /// Approximate time in seconds that the pan takes to follow a tilt.
    float SmoothTime = 0.1f;
    /// Minimum tilt that starts a pan: 1 is half of `m_fAngleRange`, 2 is the whole range.
    float MoveThreshold = 1;

    FIELDS(GyroAnimationController, m_cameraPanAnimator, m_fAngleRange, SmoothTime, MoveThreshold)

protected:
    void OnEnable() override;
    void FixedUpdate() override;

private:
    bool isSmoothFollow = false;
    float smoothValue = 0, smoothTarget = 0, smoothVel = 0;
};

}  // namespace Quillory
