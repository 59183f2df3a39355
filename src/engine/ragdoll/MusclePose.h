#pragma once

#include "engine/ragdoll/Muscle.h"

namespace Quillory {

struct BonePlace {
    Vector3 position;
    Quaternion rotation;

    static BonePlace Of(const Transform& place) { return {place.Position(), place.Rotation()}; }
    BonePlace In(const Transform& place) const {
        return {place.InverseTransformPoint(position), place.Rotation().Inverse() * rotation};
    }
    BonePlace OutOf(const Transform& place) const {
        return {place.TransformPoint(position), place.Rotation() * rotation};
    }
};

/// The turn from one rotation to another as an axis whose length is the angle in radians.
Vector3 TurnBetween(const Quaternion& from, const Quaternion& to);

/// Carries the pose of one muscle from the animation to its body, and back onto the bone.
class MusclePose {
public:
    /// Body and bone keep the places towards each other that they have now.
    explicit MusclePose(const Muscle& muscle);

    /// Takes the body's pose off the bone, where no animation has replaced it since.
    void Restore(Transform& bone);
    /// Notes where the animation wants the body; parents have to be restored.
    void Read(const Transform& bone, const Transform& root);
    BonePlace Goal(const Transform& root) const { return mGoal.OutOf(root); }

    /// The body has moved in a physics step, or was put there when the two are the same.
    void Stepped(const BonePlace& from, const BonePlace& to);
    /// Where the bone is shown. `lag` is the part of the last step that the picture has not seen yet.
    BonePlace Blend(const Muscle& muscle, float weight, float lag) const;
    void Show(Transform& bone, const BonePlace& place);
    /// Keeps the mapped velocities.
    void Watch(Muscle& muscle, float seconds);
    void Forget() { mSeen.reset(); }

private:
    /// The body in the bone's axes, and in those of the target root.
    BonePlace mOffset, mGoal;
    /// Local places of the bone.
    BonePlace mAnimated;
    std::optional<BonePlace> mShown;
    /// Leads the body back to the beginning of its last step.
    BonePlace mBack;
    std::optional<BonePlace> mSeen;
};

}  // namespace Quillory
