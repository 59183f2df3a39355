#pragma once

#include "engine/physics/MovingBody.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/ragdoll/MuscleJoint.h"
#include "engine/ragdoll/MusclePose.h"

namespace Quillory {

/// What is asked of a bone in one physics step.
struct BoneDrive {
    BonePlace goal;
    /// 0 to 1.
    float pin = 0, muscle = 0, damper = 0;
};

/// The body of a muscle in the sub-steps of its ragdoll. It meets scenery alone, as a row of spheres.
class RagdollBone final : public MovingBody {
public:
    RagdollBone(const Muscle& muscle, RagdollBone* parent);

    void SwitchColliders(bool on);
    /// The animation does not count as having moved to its next goal.
    void Jump() { mGoal.reset(); }
    /// The parent first.
    void Begin(const BoneDrive& drive, float step);

    /// Gravity, pin and muscle for the sub-step that begins at this part of the step.
    void Pull(float part, float seconds, const btVector3& gravity);
    /// Adds what it may touch in this sub-step; the scenery is the second side.
    void FindContacts(PhysicsWorld& world, float seconds, std::vector<btManifoldPoint>& contacts);
    /// After its parent. Closes the joint, and never takes its centre through scenery.
    void Move(PhysicsWorld& world, float seconds);

    /// None for the first bone, and while it is cut off.
    MuscleJoint* Joint() const { return connected ? mJoint.get() : nullptr; }

    bool connected = true;

private:
    btTransform GoalAt(float part) const;
    void Pin(float part, float seconds, const btVector3& fall);

    RagdollBone* const mParent;
    std::unique_ptr<MuscleJoint> mJoint;
    /// The joint in the axes of the parent's object and of its own; it twists about x.
    BonePlace mInParent;
    Quaternion mInOwn;
    std::vector<Ref<Collider>> mColliders;

    BoneDrive mDrive;
    /// Of the centre of mass, at the beginning and the end of the step.
    btTransform mLastGoal;
    std::optional<btTransform> mGoal;
    float mStep = 0;
    /// About the centre of mass.
    std::vector<Probe> mSpheres;
    float mReach = 0, mThinnest = 0;

    // Used again in every step.
    std::vector<ColliderBody*> mSolids, mAround;
    std::vector<Probe::Contact> mFound;
    std::vector<std::pair<Probe::Contact, float>> mNear;
};

}  // namespace Quillory
