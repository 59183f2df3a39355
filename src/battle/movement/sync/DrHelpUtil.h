#pragma once

#include "battle/movement/sync/DrPositionUtil.h"
#include "battle/movement/sync/DrRotationUtil.h"
#include "battle/movement/sync/PhysicSyncState.h"

namespace Quillory {

/// Dead reckoning: the smooth way of an actor that another client drives.
class DrHelpUtil {
public:
    void Clear() { *this = {}; }
    void ResetStartPos(const Vector3& position, const Quaternion& rotation);
    /// Takes a state of the peer, with its time stamp.
    void Receive(const PhysicSyncState& state);
    /// Goes on by so many milliseconds.
    void DoDr(int64_t step);

    /// Whether it knows where the actor is: false until a state or a start has come.
    bool HasPose() const { return mHasPose; }
    const Vector3& CurPos() const { return mPosition.mCurDrValue; }
    const Quaternion& CurQuat() const { return mRotation.mCurDrRot; }
    const Quaternion& GetLastQuat() const { return mRotation.mLastQuat; }
    /// Whether the actor stands on the last received position.
    bool ChangeNextTarget() const { return Distance(mPosition.mLastPos, CurPos()) < 1e-6f; }
    const DrPositionUtil& PosUtil() const { return mPosition; }
    const DrRotationUtil& RotUtil() const { return mRotation; }

private:
    bool IsIdle() const;

    DrPositionUtil mPosition;
    DrRotationUtil mRotation;
    /// Whether a state has come since the last step.
    bool mIsUpdate = false;
    bool mHasPose = false;
};

}  // namespace Quillory
