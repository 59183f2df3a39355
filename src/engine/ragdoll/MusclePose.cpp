/*
 * Carries a pose from an animated bone to its body and back. `Restore` undoes what `Show` wrote,
 * so that `Read` derives the goal from the animation and not from the last result. `Blend` then
 * turns the body's pose into a bone pose for `Show`.
 */
#include "engine/ragdoll/MusclePose.h"

namespace Quillory {

namespace {

template <class T>
bool SameBits(const T& a, const T& b) {
    return std::memcmp(&a, &b, sizeof(T)) == 0;
}

}  // namespace

Vector3 RotationVector(const Quaternion& from, const Quaternion& to) {
    const Quaternion turn = to * from.Inverse();
    // The axis, scaled by the sine of half the angle. With a negative w, the quaternion would take the longer way
    // round.
    const Vector3 axis = Vector3{turn.x, turn.y, turn.z} * (turn.w < 0 ? -1.0f : 1.0f);
    // For a quarter turn, the sine and w are both 0.707: atan2 gives 0.785, and the result has
    // length 1.571.
    const float sine = axis.Length();
    // The sine of a small angle is the angle itself.
    return axis * (sine > 1e-4f ? 2 * std::atan2(sine, std::abs(turn.w)) / sine : 2);
}

MusclePose::MusclePose(const Muscle& muscle)
    : mOffset(BonePose::Of(muscle.body->GetTransform()).RelativeTo(*muscle.target)) {}

void MusclePose::Restore(Transform& bone) {
    // Position and rotation are compared separately, so an animation that changes only one of them
    // still gets the other restored.
    if (mShown && SameBits(bone.LocalPosition(), mShown->position)) bone.SetLocalPosition(mAnimated.position);
    if (mShown && SameBits(bone.LocalRotation(), mShown->rotation)) bone.SetLocalRotation(mAnimated.rotation);
    mShown.reset();
}

void MusclePose::Read(const Transform& bone, const Transform& root) {
    mAnimated = {bone.LocalPosition(), bone.LocalRotation()};
    mGoal = mOffset.ToWorld(bone).RelativeTo(root);
}

void MusclePose::SetLastStep(const BonePose& from, const BonePose& to) {
    mStepStart = {from.position - to.position, from.rotation * to.rotation.Inverse()};
}

BonePose MusclePose::Blend(const Muscle& muscle, float weight, float lag) const {
    const Transform &body = muscle.body->GetTransform(), &bone = *muscle.target;
    // The body's rotation is the bone's times the offset, so the inverse offset leads back to the
    // bone.
    const Quaternion rotation = Slerp({}, mStepStart.rotation, lag) * body.Rotation() * mOffset.rotation.Inverse();
    const Vector3 position =
        body.Position() + mStepStart.position * lag - rotation * Scale(mOffset.position, bone.LossyScale());
    return {Lerp(bone.Position(), position, weight), Slerp(bone.Rotation(), rotation, weight)};
}

void MusclePose::Show(Transform& bone, const BonePose& pose) {
    bone.SetPositionAndRotation(pose.position, pose.rotation);
    // Read back the local pose, because `Restore` compares exact bits and the conversion from
    // world space may round.
    mShown = {bone.LocalPosition(), bone.LocalRotation()};
}

void MusclePose::UpdateMappedVelocities(Muscle& muscle, float seconds) {
    if (!(seconds > 0)) return;
    // Without an earlier pose, both are the same and the velocities become zero.
    const BonePose now = BonePose::Of(*muscle.target), before = mLastPose.value_or(now);
    muscle.mappedVelocity = (now.position - before.position) / seconds;
    muscle.mappedAngularVelocity = RotationVector(before.rotation, now.rotation) / seconds;
    mLastPose = now;
}

}  // namespace Quillory
