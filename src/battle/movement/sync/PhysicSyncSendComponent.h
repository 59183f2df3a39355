#pragma once

#include "battle/movement/sync/PhysicSyncState.h"
#include "ecs/world/GameComponents.h"

namespace Quillory {

/// On an actor that this client drives and the others reckon: decides when their reckoning needs a new message.
class PhysicSyncSendComponent final : public IComponent {
public:
    /// Metres off the reckoned place; degrees since the last message; starting or stopping; the cosine of a change of
    /// course.
    static constexpr float CMaxPosError = 0.2f, CMaxRotError = 5, CVelocityMagThreshold = 0.5f,
                           CVelocityDotThreshold = 0.5f;

    float Cur_CMaxPosError = CMaxPosError;
    float Cur_CMaxRotError = CMaxRotError;
    float Cur_CVelocityMagThreshold = CVelocityMagThreshold;
    float Cur_CVelocityDotThreshold = CVelocityDotThreshold;
    /// The acceleration of gravity, while a launch carries the actor up.
    Vector3 mCurAccumulatedAcceleration;

    void ResetThreshold();
    /// Sends by tight thresholds, for platforms and jump pads.
    void EnableBurstMode();

    /// Begins anew after a placement or a teleport: the way there is no motion.
    void ForgetMotion() { lastPosition = velocity = {}; }
    /// Decides once a fixed step. True, with the state to send, when a message is due.
    bool TickNotifyRemote(const Vector3& position, const Quaternion& rotation, PhysicSyncState& state);

private:
    void ComputeCurrentVelocity(float deltaTime, const Vector3& position);
    bool ShouldForceUpdate(const Vector3& position, const Quaternion& rotation) const;
    PhysicSyncState _sendLastKnownValues(const Vector3& position, const Quaternion& rotation);

    /// The length of the step before, in seconds.
    float lastFrameDeltaTime = 0;
    Vector3 lastPosition, velocity;
    Quaternion lastSendRotation;
    /// What the last message said; of the acceleration only the direction.
    float lastSendDeltaTime = 0;
    Vector3 lastSendPosition, lastSendVelocity, mAccumulatedAccelerationBeforeSend;
};

}  // namespace Quillory
