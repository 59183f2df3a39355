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
    /// Joins the bone to its parent in their current poses. `parent` is null for the first bone.
    RagdollBone(const Muscle& muscle, RagdollBone* parent);

    void SetCollidersEnabled(bool on);
    /// Call this after a teleport, so that the jump to the new goal isn't mistaken for a movement.
    void ResetGoal() { mGoal.reset(); }
    /// Prepares the bone for a physics step. Call this for the parent bone first, because the joint depends on its
    /// pose.
    void Begin(const BoneDrive& drive, float step);

    // A physics step is divided into sub-steps. For each of them, the following three functions are called in order.
    // `seconds` is the length of a sub-step.

    /// Applies gravity and the forces set by `Begin` for one sub-step. `stepProgress` is the fraction of the physics
    /// step that is already over.
    void ApplyForces(float stepProgress, float seconds, const btVector3& gravity);
    /// Adds the contacts that may happen in this sub-step. The scenery is the second body in each of them.
    void FindContacts(PhysicsWorld& world, float seconds, std::vector<btManifoldPoint>& contacts);
    /// Moves the bone and keeps it connected at its joint, but never moves its centre through scenery. Call this for
    /// the parent bone first.
    void Move(PhysicsWorld& world, float seconds);

    /// Returns the joint to the parent bone. Null for the first bone, and while the bone is disconnected.
    MuscleJoint* Joint() const { return connected ? mJoint.get() : nullptr; }

    bool connected = true;

private:
    /// A point of the scenery near one of the bone's spheres.
    struct NearPoint {
        Probe::Contact contact;
        float friction;
    };

    // The steps of `Begin`.
    void CollectSolids();
    void IncreaseInertia();
    void UpdateSpheres();
    void SetGoal(const BonePose& goal);
    void UpdateJoint();

    /// Returns the desired pose of the centre of mass when the given fraction of the physics step is over.
    btTransform GoalAt(float stepProgress) const;
    /// Changes the velocities so that the bone moves towards its desired pose. `fall` is the velocity that gravity has
    /// just added.
    void Pin(float stepProgress, float seconds, const btVector3& fall);
    /// Returns the rotation of this bone with which the joint would have the same angle as in the animation.
    btQuaternion RotationAtAnimatedAngle(float stepProgress) const;
    /// Sets the motor of the joint, so that it acts as the muscle.
    void DriveJoint(float stepProgress, float seconds);

    /// Returns all points of the scenery that are at most `room` away from the sphere, the nearest first. Valid until
    /// the next call.
    std::span<const NearPoint> FindNearPoints(const Probe& sphere, float room);
    /// Adds contacts with the nearest of the given points. `localCentre` is the centre of the sphere relative to the
    /// centre of mass.
    static void AddNearestContacts(const Probe& sphere, const btVector3& localCentre,
                                   std::span<const NearPoint> nearPoints, std::vector<btManifoldPoint>& contacts);

    /// If there is scenery between the bone and its next pose, stops the bone's centre before the scenery, and removes
    /// the part of the velocity that points into it.
    void StopAtScenery(PhysicsWorld& world, btTransform& next);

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
    /// Length of the physics step in seconds.
    float mStep = 0;
    /// The spheres that form the shape of the bone, relative to its centre of mass.
    std::vector<Probe> mSpheres;
    /// Distance from the centre of mass to the farthest point of a sphere.
    float mReach = 0;
    /// Radius of the smallest sphere, but at most 0.1 m. `Move` stops the centre at half this distance from scenery.
    float mMinRadius = 0;

    // Buffers that are reused in every step.
    /// The solid colliders of the bone.
    std::vector<ColliderBody*> mSolids;
    /// The scenery that the bone may touch in this sub-step.
    std::vector<ColliderBody*> mNearScenery;
    std::vector<Probe::Contact> mPointsOfCollider;
    std::vector<NearPoint> mNearPoints;
};

}  // namespace Quillory
