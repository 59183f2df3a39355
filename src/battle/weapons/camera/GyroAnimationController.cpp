#include "battle/weapons/camera/GyroAnimationController.h"

#include "engine/base/Runtime.h"
#include "engine/input/Gyroscope.h"
#include "engine/math/Numbers.h"
#include "engine/scene/ComponentClass.h"
#include "engine/time/Time.h"

namespace Quillory {

namespace {

struct GyroState {
    bool gyroInitialized = false;
};

GyroscopeReading ReadGyro() {
    if (!Runtime::State<GyroState>().gyroInitialized) DeviceRotation::InitGyro();
    return Gyroscope::Current().Read();
}

}  // namespace

bool DeviceRotation::HasGyroscope() {
    return Gyroscope::Current().Supported();
}

void DeviceRotation::InitGyro() {
    Runtime::State<GyroState>().gyroInitialized = true;
    if (!HasGyroscope()) return;
    Gyroscope::Current().enabled = true;
    Gyroscope::Current().updateInterval = 0.0167f;
}

Vector3 DeviceRotation::GetEuler() {
    const Quaternion attitude = ReadGyro().attitude;
    return Quaternion{attitude.x, attitude.y, -attitude.z, -attitude.w}.EulerAngles();
}

Vector3 DeviceRotation::GetRateUnbiased() {
    return ReadGyro().rotationRateUnbiased;
}

void GyroAnimationController::OnEnable() {
    isSmoothFollow = false;
    smoothValue = smoothTarget = smoothVel = 0;
}

void GyroAnimationController::FixedUpdate() {
    // The pan ends when `smoothValue` is this close to its target.
    constexpr float kArrived = 0.000707f;
    // The animator's parameter "AxisX" is between -2 and 2, for a tilt between `-m_fAngleRange` and `m_fAngleRange`.
    constexpr float kMaxAxisX = 2;
    if (!DeviceRotation::HasGyroscope() || !m_cameraPanAnimator) return;
    // The sideways part of a unit vector. For small angles, this is about the angle in radians.
    const float sideways = (Quaternion::Euler(DeviceRotation::GetEuler()).Inverse() * Vector3::Back()).x;
    const float tilt = sideways * kRadiansToDegrees;
    // Beyond its range, the tilt has no effect: the camera stays where it is.
    if (std::abs(tilt) > m_fAngleRange) return;

    // While a pan is in progress, its target doesn't change, even if the device is tilted back.
    const bool isPanning = isSmoothFollow;
    if (!isPanning) {
        const float target = tilt / m_fAngleRange * kMaxAxisX;
        const bool isTilted = std::abs(target) > MoveThreshold;
        if (!isTilted) return;
        smoothTarget = target;
    }
    smoothValue = SmoothDamp(smoothValue, smoothTarget, smoothVel, SmoothTime, Time::DeltaTime());
    m_cameraPanAnimator->SetFloat("AxisX", smoothValue);
    isSmoothFollow = std::abs(smoothValue - smoothTarget) >= kArrived;
}

REGISTER_COMPONENT(GyroAnimationController)

}  // namespace Quillory
