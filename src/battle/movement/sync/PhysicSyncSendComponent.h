#pragma once

#include "battle/movement/sync/PhysicSyncState.h"
#include "ecs/world/GameComponents.h"

namespace Quillory {

/// Attached to an actor that this client controls. Other clients estimate the actor's movement by dead reckoning; this
/// component decides when to send them a new position and speed.
class PhysicSyncSendComponent final : public IComponent {
public:
    /// Thresholds for sending a new state. `CMaxPosError`: metres between the actor and its estimated position.
    /// `CMaxRotError`: degrees turned since the last message. `CVelocityMagThreshold`: change between standing (0) and
    /// moving (1). `CVelocityDotThreshold`: minimum cosine of the angle between the old and the new direction.
    static constexpr float CMaxPosError = 0.2f, CMaxRotError = 5, CVelocityMagThreshold = 0.5f,
                           CVelocityDotThreshold = 0.5f;

    float Cur_CMaxPosError = CMaxPosError;
    float Cur_CMaxRotError = CMaxRotError;
    float Cur_CVelocityMagThreshold = CVelocityMagThreshold;
    float Cur_CVelocityDotThreshold = CVelocityDotThreshold;
    /// Gravity while a launch carries the actor up, otherwise zero.
    Vector3 mCurAccumulatedAcceleration;

    void ResetThreshold();
    /// Call this when the actor steps on a moving platform or takes off from a jump pad. From then on, the thresholds
    /// for the position and for starts and stops are stricter, but the one for changes of direction is looser.
    void EnableBurstMode();

    /// Call this after a spawn or teleport, so that the jump in position isn't mistaken for movement.
    void ForgetMotion() { lastPosition = velocity = {}; }
    /// Call this once per fixed step. Returns whether a message is due. If so, sets `state` to the contents of the
    /// message.
    bool TickNotifyRemote(const Vector3& position, const Quaternion& rotation, PhysicSyncState& state);

private:
    void ComputeCurrentVelocity(float deltaTime, const Vector3& position);
    bool ShouldForceUpdate(const Vector3& position, const Quaternion& rotation) const;
    PhysicSyncState _sendLastKnownValues(const Vector3& position, const Quaternion& rotation);

    /// Duration of the previous step, in seconds.
    float lastFrameDeltaTime = 0;
    Vector3 lastPosition, velocity;
    Quaternion lastSendRotation;
    /// Seconds since the last message, and the values that it contained. Only the direction of the acceleration is
    /// kept.
    float lastSendDeltaTime = 0;
    Vector3 lastSendPosition, lastSendVelocity, mAccumulatedAccelerationBeforeSend;
};

}  // namespace Quillory
