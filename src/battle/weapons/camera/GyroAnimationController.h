#pragma once

#include "engine/animation/Animator.h"
#include "engine/math/Vector.h"

namespace Quillory {

/// The device's gyroscope, which the first question switches on. Zero on a device without one.
namespace DeviceRotation {

bool HasGyroscope();
void InitGyro();
/// How the device is turned, in degrees and in the engine's space.
Vector3 GetEuler();
Vector3 GetRateUnbiased();

}  // namespace DeviceRotation

/// Drives the pan of a camera, the float "AxisX" of an animator, by the tilt of the device.
class GyroAnimationController final : public Component {
public:
    Ref<Animator> m_cameraPanAnimator;
    /// Degrees beyond which a tilt does not count.
    float m_fAngleRange = 45;
    /// Seconds in which the pan follows a tilt.
    float SmoothTime = 0.1f;
    /// The tilt beyond which a pan starts, in halves of the range.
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
