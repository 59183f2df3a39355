#include "battle/movement/sync/DrRotationUtil.h"

namespace Quillory {

void DrRotationUtil::SetLastQuat(const Quaternion& rotation, int64_t timeStamp) {
    mLastQuat = rotation;
    mRotBeforeUpdate = Dot(mCurDrRot, mCurDrRot) == 0 ? rotation : mCurDrRot;
    clock.OnUpdate(timeStamp);
}

void DrRotationUtil::CalculateSmoothingTimes() {
    float time = std::min(clock.mAvgTimeBetweenUpdate, mMaxSmoothingTime);
    const Vector3 currentAngles = mCurDrRot.EulerAngles();
    if (0.1f * Distance(mLastQuat.EulerAngles(), currentAngles) > currentAngles.Length() * time * time)
        time = std::min(1.0f, time);
    clock.mEndSmoothingTime = time;
}

void DrRotationUtil::DrRot(const Quaternion& current) {
    if (mRotationResolved) return;
    const float elapsed = clock.Elapsed(), blend = clock.mEndSmoothingTime;
    Quaternion start = mRotBeforeUpdate, target = mLastQuat;
    const Vector3 rate = current.EulerAngles();
    const bool turning = rate.Length() > 1e-6f;
    if (turning) {
        const Quaternion turn = Quaternion::AngleAxis(std::max(elapsed, blend) * rate.Length(), rate);
        start = turn * start;
        target = turn * target;
    }
    if (blend > 0 && blend > elapsed) {
        mCurDrRot = Slerp(start, target, elapsed / blend);
    } else {
        mCurDrRot = target;
        mRotationResolved = !turning;
    }
}

}  // namespace Quillory
