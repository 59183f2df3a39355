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
    /// A state of the peer, with its time stamp.
    void Receive(const PhysicSyncState& state);
    /// So many milliseconds on.
    void DoDr(int64_t step);

    /// False until a state or a start has come: it does not know where the actor is.
    bool HasPose() const { return mHasPose; }
    const Vector3& CurPos() const { return mPosition.mCurDrValue; }
    const Quaternion& CurQuat() const { return mRotation.mCurDrRot; }
    const Quaternion& GetLastQuat() const { return mRotation.mLastQuat; }
    /// It stands on the last received position.
    bool ChangeNextTarget() const { return Distance(mPosition.mLastPos, CurPos()) < 1e-6f; }
    const DrPositionUtil& PosUtil() const { return mPosition; }
    const DrRotationUtil& RotUtil() const { return mRotation; }

private:
    bool IsIdle() const;

    DrPositionUtil mPosition;
    DrRotationUtil mRotation;
    /// A state has come since the last step.
    bool mIsUpdate = false;
    bool mHasPose = false;
};

}  // namespace Quillory
