#pragma once

#include "battle/movement/sync/DrUpdateClock.h"
#include "engine/math/Quaternion.h"

namespace Quillory {

/// Blends into the last received rotation.
class DrRotationUtil {
public:
    /// Stands for no rotation yet.
    static constexpr Quaternion zero{0, 0, 0, 0};

    DrUpdateClock clock;
    Quaternion mLastQuat;
    /// The blended rotation.
    Quaternion mCurDrRot = zero;
    /// Whether the blend has arrived for good.
    bool mRotationResolved = false;

    void SetLastQuat(const Quaternion& rotation, int64_t timeStamp);
    /// Call this after a new state, and `DrRot` in every step.
    void CalculateSmoothingTimes();
    void DrRot(const Quaternion& current);

private:
    static constexpr float mMaxSmoothingTime = 2000;

    Quaternion mRotBeforeUpdate = zero;
};

}  // namespace Quillory
