#pragma once

#include "engine/physics/MovingBody.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/ragdoll/MuscleJoint.h"
#include "engine/ragdoll/MusclePose.h"

namespace Quillory {

/// The desired pose of a bone in one physics step, and how strongly it is pulled there.
struct BoneDrive {
    BonePose goal;
    /// Strengths from 0 to 1: `pin` pulls the bone to `goal`, `muscle` turns its joint, and `damper` is the joint's
    /// friction.
    float pin = 0, muscle = 0, damper = 0;
};

/// The physics body of a muscle. It only collides with scenery, and its shape is a row of spheres.
class RagdollBone final : public MovingBody {
public:
    RagdollBone(const Muscle& muscle, RagdollBone* parent);

    void SetCollidersEnabled(bool on);
    /// Call this after a teleport, so that the jump to the new goal isn't mistaken for a movement.
    void ResetGoal() { mGoal.reset(); }
    /// Prepares the bone for a physics step. Call this for the parent bone first.
    void Begin(const BoneDrive& drive, float step);

    /// Applies gravity and the forces set by `Begin` for one sub-step. `part` is the fraction of the physics step that
    /// is already over.
    void ApplyForces(float part, float seconds, const btVector3& gravity);
    /// Adds the contacts that may happen in this sub-step. The scenery is the second body in each of them.
    void FindContacts(PhysicsWorld& world, float seconds, std::vector<btManifoldPoint>& contacts);
    /// Moves the bone and keeps it connected at its joint, but never moves its centre through scenery. Call this for
    /// the parent bone first.
    void Move(PhysicsWorld& world, float seconds);

    /// Returns the joint to the parent bone. Null for the first bone, and while the bone is disconnected.
    MuscleJoint* Joint() const { return connected ? mJoint.get() : nullptr; }

    bool connected = true;

private:
    btTransform GoalAt(float part) const;
    void Pin(float part, float seconds, const btVector3& fall);

    RagdollBone* const mParent;
    std::unique_ptr<MuscleJoint> mJoint;
    /// Pose of the joint relative to the parent's object. The joint twists about its x axis.
    BonePose mJointInParent;
    /// Rotation of the joint relative to the bone's own object.
    Quaternion mJointInBone;
    std::vector<Ref<Collider>> mColliders;

    BoneDrive mDrive;
    /// Desired pose of the centre of mass at the start of the step.
    btTransform mLastGoal;
    /// Desired pose of the centre of mass at the end of the step. Not set after `ResetGoal`.
    std::optional<btTransform> mGoal;
    float mStep = 0;
    /// The spheres that form the shape of the bone, relative to its centre of mass.
    std::vector<Probe> mSpheres;
    float mReach = 0, mMinRadius = 0;

    // Buffers that are reused in every step.
    std::vector<ColliderBody*> mSolids, mAround;
    std::vector<Probe::Contact> mFound;
    std::vector<std::pair<Probe::Contact, float>> mNear;
};

}  // namespace Quillory
