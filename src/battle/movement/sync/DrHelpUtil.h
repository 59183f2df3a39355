#pragma once

#include "battle/movement/sync/DrPositionUtil.h"
#include "battle/movement/sync/DrRotationUtil.h"
#include "battle/movement/sync/PhysicSyncState.h"

namespace Quillory {

/// Dead reckoning: estimates a smooth path for an actor that another client controls.
class DrHelpUtil {
public:
    void Clear() { *this = {}; }
    void ResetStartPos(const Vector3& position, const Quaternion& rotation);
    /// Processes a position and speed received from the client that controls the actor.
    void Receive(const PhysicSyncState& state);
    /// Advances the estimate by `step` milliseconds.
    void DoDr(int64_t step);

    /// Returns whether the actor's pose is known. False until a state is received or a start pose is set.
    bool HasPose() const { return mHasPose; }
    const Vector3& CurPos() const { return mPosition.mCurDrValue; }
    const Quaternion& CurQuat() const { return mRotation.mCurDrRot; }
    const Quaternion& GetLastQuat() const { return mRotation.mLastQuat; }
    /// Returns whether the actor needs a new target position, because it has reached the last one that was received.
    bool ChangeNextTarget() const { return Distance(mPosition.mLastPos, CurPos()) < 1e-6f; }
    const DrPositionUtil& PosUtil() const { return mPosition; }
    const DrRotationUtil& RotUtil() const { return mRotation; }

private:
    bool IsIdle() const;

    DrPositionUtil mPosition;
    DrRotationUtil mRotation;
    /// Whether a state was received since the last step.
    bool mIsUpdate = false;
    bool mHasPose = false;
};

}  // namespace Quillory
