#include "battle/movement/sync/PhysicSyncSendComponent.h"

#include <algorithm>

#include "battle/TimeManager.h"
#include "core/managers/GlobalConst.h"
#include "engine/base/Runtime.h"
#include "engine/time/Time.h"

namespace Quillory {

void PhysicSyncSendComponent::ResetThreshold() {
    Cur_CMaxPosError = CMaxPosError;
    Cur_CMaxRotError = CMaxRotError;
    Cur_CVelocityMagThreshold = CVelocityMagThreshold;
    Cur_CVelocityDotThreshold = CVelocityDotThreshold;
}

void PhysicSyncSendComponent::EnableBurstMode() {
    Cur_CMaxPosError = 0.05f;
    Cur_CMaxRotError = CMaxRotError;
    Cur_CVelocityMagThreshold = 0.05f;
    Cur_CVelocityDotThreshold = 0.1f;
}

bool PhysicSyncSendComponent::TickNotifyRemote(const Vector3& position, const Quaternion& rotation,
                                               PhysicSyncState& state) {
    const float deltaTime = Time::FixedDeltaTime();
    lastSendDeltaTime += deltaTime;
    ComputeCurrentVelocity(deltaTime, position);
    const float heartbeat = static_cast<float>(Runtime::State<GlobalConst>().Maxforesee) / 1000;
    const bool due = ShouldForceUpdate(position, rotation) || lastSendDeltaTime > heartbeat;
    if (due) {
        state = _sendLastKnownValues(position, rotation);
        lastSendDeltaTime = 0;
        // Only update this when a message is sent, not in every step. Otherwise a slow turn would never reach the
        // threshold, and would only be sent once a second.
        lastSendRotation = rotation;
    }
    return due;
}

void PhysicSyncSendComponent::ComputeCurrentVelocity(float deltaTime, const Vector3& position) {
    if (lastFrameDeltaTime > 0 && lastPosition != Vector3()) {
        velocity = (position - lastPosition) / lastFrameDeltaTime;
        if (velocity.Length() < 0.01f) velocity = {};
    }
    lastFrameDeltaTime = deltaTime;
    lastPosition = position;
}

/// Returns whether the actor has moved or turned so much that the estimate of the other clients is no longer accurate.
bool PhysicSyncSendComponent::ShouldForceUpdate(const Vector3& position, const Quaternion& rotation) const {
    const float t = lastSendDeltaTime;
    const Vector3 estimatedPosition =
        lastSendPosition + lastSendVelocity * t + mAccumulatedAccelerationBeforeSend * 0.5f * t * t;
    if (Distance(position, estimatedPosition) > Cur_CMaxPosError) return true;
    if (Distance(rotation.EulerAngles(), lastSendRotation.EulerAngles()) > Cur_CMaxRotError) return true;

    // The length of a normalized velocity is 1, or 0 if the actor stands still.
    const Vector3 sent = lastSendVelocity.Normalized(), now = velocity.Normalized();
    if (std::abs(sent.Length() - now.Length()) > Cur_CVelocityMagThreshold) return true;
    if (sent.Length() == 0 && now.Length() == 0) return false;
    return Dot(sent, now) < Cur_CVelocityDotThreshold;
}

PhysicSyncState PhysicSyncSendComponent::_sendLastKnownValues(const Vector3& position, const Quaternion& rotation) {
    const Vector3 direction = mCurAccumulatedAcceleration.Normalized();
    mCurAccumulatedAcceleration *= std::max(0.0f, Dot(direction, mAccumulatedAccelerationBeforeSend));
    mAccumulatedAccelerationBeforeSend = direction;
    lastSendPosition = position;
    lastSendVelocity = velocity;
    return {TimeManager::GetServerTime(), position, rotation, velocity, mCurAccumulatedAcceleration};
}

REGISTER_ENTITY_COMPONENT(PhysicSyncSendComponent)

}  // namespace Quillory
