#pragma once

#include "engine/ragdoll/Muscle.h"

namespace Quillory {

struct BonePose {
    Vector3 position;
    Quaternion rotation;

    static BonePose Of(const Transform& place) { return {place.Position(), place.Rotation()}; }
    BonePose RelativeTo(const Transform& place) const {
        return {place.InverseTransformPoint(position), place.Rotation().Inverse() * rotation};
    }
    BonePose ToWorld(const Transform& place) const {
        return {place.TransformPoint(position), place.Rotation() * rotation};
    }
};

/// Returns the rotation that leads from `from` to `to`, as an axis whose length is the angle in radians.
Vector3 TurnBetween(const Quaternion& from, const Quaternion& to);

/// Transfers the pose of one muscle from the animation to its body, and from there back to the bone.
class MusclePose {
public:
    /// Stores the present offset between body and bone.
    explicit MusclePose(const Muscle& muscle);

    /// Moves the bone back from the body's pose to the animated one, unless an animation has changed the bone since.
    void Restore(Transform& bone);
    /// Stores where the animation wants the body to be. The parents of the bone must have been restored before.
    void Read(const Transform& bone, const Transform& root);
    BonePose Goal(const Transform& root) const { return mGoal.ToWorld(root); }

    /// Call this after a physics step has moved the body. If the body was teleported, pass the new pose twice.
    void SetLastStep(const BonePose& from, const BonePose& to);
    /// Returns the pose in which to show the bone. `weight` blends from the animation to the body, and `lag` is the
    /// fraction of the last physics step that isn't visible yet.
    BonePose Blend(const Muscle& muscle, float weight, float lag) const;
    void Show(Transform& bone, const BonePose& place);
    /// Updates the muscle's mapped velocities. `seconds` is the time since the last call.
    void UpdateMappedVelocities(Muscle& muscle, float seconds);
    void ResetMappedVelocities() { mLastPose.reset(); }

private:
    /// `mOffset` is the pose of the body relative to the bone. `mGoal` is where the animation wants the body, relative
    /// to the target root.
    BonePose mOffset, mGoal;
    /// Local pose of the bone in the animation.
    BonePose mAnimated;
    /// Local pose in which the bone was last shown. Not set while the bone shows the animation.
    std::optional<BonePose> mShown;
    /// The pose of the body at the start of its last step, relative to its present pose.
    BonePose mStepStart;
    std::optional<BonePose> mLastPose;
};

}  // namespace Quillory
