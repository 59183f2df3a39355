#pragma once

#include "battle/movement/sync/DrUpdateClock.h"
#include "engine/math/Quaternion.h"

namespace Quillory {

/// Turns an actor smoothly to the last received rotation.
class DrRotationUtil {
public:
    /// Placeholder for a rotation that hasn't been received yet.
    static constexpr Quaternion zero{0, 0, 0, 0};

    DrUpdateClock clock;
    Quaternion mLastQuat;
    /// The estimated rotation in the current step.
    Quaternion mCurDrRot = zero;
    /// Whether the turn has ended for good. Once this is true, `DrRot` does nothing, even after a new rotation.
    bool mRotationResolved = false;

    void SetLastQuat(const Quaternion& rotation, int64_t timeStamp);
    /// Call this when a new rotation has been received. Call `DrRot` in every step.
    void CalculateSmoothingTimes();
    void DrRot(const Quaternion& current);

private:
    static constexpr float mMaxSmoothingTime = 2000;

    /// The estimated rotation when the last state arrived.
    Quaternion mRotBeforeUpdate = zero;
};

}  // namespace Quillory
