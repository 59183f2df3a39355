#pragma once

#include "battle/movement/sync/DrUpdateClock.h"
#include "engine/math/Vector.h"

namespace Quillory {

/// Estimates an actor's current position from the last one that was received. The actor first moves smoothly to the
/// path that results from the received position and velocity, then follows this path for up to a second. Distances are
/// in metres, times in milliseconds.
class DrPositionUtil {
public:
    DrUpdateClock clock;
    /// The last received position and acceleration.
    Vector3 mLastPos, mAcceleration;
    /// The estimated position.
    Vector3 mCurDrValue;

    void SetLastPos(const Vector3& position, const Vector3& velocity, int64_t timeStamp);
    const Vector3& LastVelocity() const { return mLastVelocity; }
    /// Stores the velocity from a new state, in metres per millisecond.
    void SetLastVelocity(const Vector3& velocity);
    void SetElapsedTimeSinceUpdate(int64_t elapsed);

    /// After each new state, call this and then `RecomputeTransSplineValues`. Call `DrPos` in every step.
    void CalculateSmoothingTimes(const Vector3& current);
    void RecomputeTransSplineValues();
    /// Calculates the next estimated position. `current` is the result of the previous step.
    void DrPos(const Vector3& current);

private:
    Vector3 Extrapolated(float time) const {
        return mLastPos + mLastVelocity * time + mAcceleration * 0.5f * time * time;
    }
    Vector3 Blended(float part) const;
    Vector3 AboveFeet() const;
    /// Returns whether the ground blocks the step.
    bool IsBlocked(const Vector3& step) const;
    bool RestsOnGround() const;
    /// Returns the position's height or, if the position is below the ground, the height of the ground.
    float HeightClampedToGround(const Vector3& position) const;

    Vector3 mLastVelocity;
    /// The actor's estimated position and velocity when the last state arrived.
    Vector3 mPosBeforeUpdate, mVelocityBeforeUpdate;
    /// The estimated velocity in the last step, and the duration of that step.
    Vector3 mPreviousInstant;
    float mCurTimeDelta = 0;
    Vector3 mPosSplineA, mPosSplineB, mPosSplineC, mPosSplineD;
};

}  // namespace Quillory
