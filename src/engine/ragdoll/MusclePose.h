#pragma once

#include "engine/ragdoll/Muscle.h"

namespace Quillory {

struct BonePose {
    Vector3 position;
    Quaternion rotation;

    static BonePose Of(const Transform& transform) { return {transform.Position(), transform.Rotation()}; }
    BonePose RelativeTo(const Transform& transform) const {
        return {transform.InverseTransformPoint(position), transform.Rotation().Inverse() * rotation};
    }
    BonePose ToWorld(const Transform& transform) const {
        return {transform.TransformPoint(position), transform.Rotation() * rotation};
    }
};

/// Returns the rotation from `from` to `to` as a rotation vector: the axis, scaled by the angle in radians.
Vector3 RotationVector(const Quaternion& from, const Quaternion& to);

/// Transfers the pose of one muscle from the animation to its body, and from there back to the bone.
class MusclePose {
public:
    /// Stores the current offset between body and bone.
    explicit MusclePose(const Muscle& muscle);

    /// Restores the bone's animated pose, unless an animation has changed the bone since `Show`.
    void Restore(Transform& bone);
    /// Calculates the animated pose of the body (`Goal`) from the current pose of the bone. Call `Restore` for all
    /// bones first.
    void Read(const Transform& bone, const Transform& root);
    BonePose Goal(const Transform& root) const { return mGoal.ToWorld(root); }

    /// Sets the poses of the body before and after the last physics step. If the body was teleported, pass the new pose
    /// twice.
    void SetLastStep(const BonePose& from, const BonePose& to);
    /// Returns a new pose for the bone. `weight` blends from the animated pose (0) to the body's pose (1). `lag`
    /// selects the body's pose between the end (0) and the start (1) of the last physics step.
    BonePose Blend(const Muscle& muscle, float weight, float lag) const;
    void Show(Transform& bone, const BonePose& pose);
    /// Calculates the muscle's `mappedVelocity` and `mappedAngularVelocity`. `seconds` is the time since the last call.
    void UpdateMappedVelocities(Muscle& muscle, float seconds);
    void ResetMappedVelocities() { mLastPose.reset(); }

private:
    /// Pose of the body relative to the bone.
    BonePose mOffset;
    /// Animated pose of the body, relative to the root of the animated character.
    BonePose mGoal;
    /// Local pose of the bone in the animation.
    BonePose mAnimated;
    /// Local pose that `Show` gave to the bone. Not set while the bone has its animated pose.
    std::optional<BonePose> mShown;
    /// The body's pose before the last physics step, relative to its current pose.
    BonePose mStepStart;
    std::optional<BonePose> mLastPose;
};

}  // namespace Quillory
