#include "battle/movement/sync/DrHelpUtil.h"

namespace Quillory {

void DrHelpUtil::ResetStartPos(const Vector3& position, const Quaternion& rotation) {
    mPosition.mCurDrValue = mPosition.mLastPos = position;
    mRotation.mCurDrRot = mRotation.mLastQuat = rotation;
    mHasPose = true;
}

void DrHelpUtil::Receive(const PhysicSyncState& state) {
    // Start at the first received position. Otherwise, the actor would start at the origin of the scene, and any ground
    // on the way to the received position would stop it.
    if (!mHasPose) mPosition.mCurDrValue = state.position;
    mHasPose = true;

    // `SetLastPos` only checks whether the velocity is zero. Everywhere else, velocities are per millisecond.
    mPosition.SetLastPos(state.position, state.velocity, state.mTimeStamp);
    mRotation.SetLastQuat(state.rotation, state.mTimeStamp);
    mPosition.SetLastVelocity(state.velocity / 1000);
    mPosition.mAcceleration = state.accelerationVelocity / 1000000;
    mIsUpdate = true;
}

bool DrHelpUtil::IsIdle() const {
    return !mIsUpdate && mPosition.mLastPos == CurPos() && GetLastQuat() == CurQuat() && mRotation.mRotationResolved &&
           mPosition.LastVelocity().Length() <= 0.01f && mPosition.mAcceleration.Length() <= 0.01f &&
           CurQuat().EulerAngles().Length() <= 1e-5f;
}

void DrHelpUtil::DoDr(int64_t step) {
    // For the position, this also stores the duration of the step.
    mPosition.SetElapsedTimeSinceUpdate(mPosition.clock.mElapsedTimeSinceUpdate + step);
    mRotation.clock.mElapsedTimeSinceUpdate += step;
    if (IsIdle()) return;

    const Vector3 position = CurPos();
    const Quaternion rotation = CurQuat();
    if (mIsUpdate) {
        // A new state has arrived. Plan the transition from the estimated pose to the new path.
        mIsUpdate = false;
        mRotation.CalculateSmoothingTimes();
        mPosition.CalculateSmoothingTimes(position);
        mPosition.RecomputeTransSplineValues();
    }
    mRotation.DrRot(rotation);
    mPosition.DrPos(position);
}

}  // namespace Quillory
