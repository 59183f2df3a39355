#pragma once

#include "battle/movement/sync/PhysicSyncState.h"
#include "ecs/world/GameComponents.h"

namespace Quillory {

/// On an actor that this client drives and the others reckon: decides when their reckoning needs a new message.
class PhysicSyncSendComponent final : public IComponent {
public:
    /// Metres off the reckoned place; degrees in one step; starting or stopping; the cosine of a change of course.
    static constexpr float CMaxPosError = 0.2f, CMaxRotError = 5, CVelocityMagThreshold = 0.5f,
                           CVelocityDotThreshold = 0.5f;

    float Cur_CMaxPosError = CMaxPosError;
    float Cur_CMaxRotError = CMaxRotError;
    float Cur_CVelocityMagThreshold = CVelocityMagThreshold;
    float Cur_CVelocityDotThreshold = CVelocityDotThreshold;
    /// Gravity, while a launch carries him up.
    Vector3 mCurAccumulatedAcceleration;

    void ResetThreshold();
    /// Tight thresholds, for platforms and jump pads.
    void EnableBurstMode();

    /// After a placement or a teleport: the way there is no motion.
    void ForgetMotion() { lastPosition = velocity = {}; }
    /// Once a fixed step. True, with the state to send, when a message is due.
    bool TickNotifyRemote(const Vector3& position, const Quaternion& rotation, PhysicSyncState& state);

private:
    void ComputeCurrentVelocity(float deltaTime, const Vector3& position);
    bool ShouldForceUpdate(const Vector3& position, const Quaternion& rotation) const;
    PhysicSyncState _sendLastKnownValues(const Vector3& position, const Quaternion& rotation);

    /// Of the step before.
    float lastFrameDeltaTime = 0;
    Vector3 lastPosition, velocity;
    Quaternion lastSendRotation;
    /// Of the last message; of the acceleration only the direction.
    float lastSendDeltaTime = 0;
    Vector3 lastSendPosition, lastSendVelocity, mAccumulatedAccelerationBeforeSend;
};

}  // namespace Quillory
