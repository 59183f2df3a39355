#include "engine/ragdoll/RagdollBone.h"

#include "engine/math/Numbers.h"
#include "engine/physics/ContactAdjuster.h"
#include "engine/scene/Layers.h"

namespace Quillory {

namespace {

/// A bone is pulled towards its animated pose by a critically damped spring. At full strength, the spring has this
/// angular frequency, in radians per second.
constexpr float kPinRate = 40;
/// Angular velocity at which a muscle turns its joint, per radian of the remaining angle.
constexpr float kMuscleRate = 20;
/// Torque of a muscle at full strength, in newton metres per kilogram of the bone.
constexpr float kMuscleTorque = 20;
/// Friction of a joint, in newton metres per kilogram of the bone.
constexpr float kJointFriction = 0.08f;
/// Maximum velocity, in metres per second.
constexpr float kMaxSpeed = 50;
/// Maximum angular velocity, in radians per second.
constexpr float kMaxSpin = 25;
/// Minimum inertia about each axis, in kilogram square metres per kilogram of the bone.
constexpr float kMinInertia = 0.005f;
/// Maximum number of spheres for each collider.
constexpr int kMaxSpheres = 6;
/// Maximum number of contacts for each sphere.
constexpr size_t kMaxContacts = 3;
/// Upper limit for `RagdollBone::mMinRadius`, in metres.
constexpr float kMaxMinRadius = 0.1f;

/// Returns zero if the length isn't finite.
btVector3 ClampLength(const btVector3& v, float maxLength) {
    const float length = v.length();
    if (length <= maxLength) return v;
    return std::isfinite(length) ? v * (maxLength / length) : btVector3(0, 0, 0);
}

btVector3 BulletRotationVector(const btQuaternion& from, const btQuaternion& to) {
    return ToBullet(RotationVector(FromBullet(from), FromBullet(to)));
}

/// Returns the velocity at the end of a sub-step in which a critically damped spring pulls towards a moving goal.
/// `offset` is the distance to the goal, and `rate` the angular frequency of the spring. Also works for rotations, with
/// rotation vectors.
btVector3 PulledVelocity(const btVector3& velocity, const btVector3& offset, const btVector3& goalVelocity, float rate,
                         float seconds) {
    // Calculate the forces from the velocity at the end of the sub-step (implicit integration), which is stable even
    // for a very stiff spring. The following formula solves this equation for `newSpeed`, the velocity relative to the
    // goal:
    //     newSpeed = speed + ((offset - newSpeed * seconds) * rate * rate - newSpeed * 2 * rate) * seconds
    const btVector3 speed = velocity - goalVelocity;
    const float spring = rate * rate * seconds, damper = 2 * rate * seconds;
    const btVector3 newSpeed = (speed + offset * spring) / (1 + damper + spring * seconds);
    return goalVelocity + newSpeed;
}

float JointLimit(float degrees) {
    // Use at least 4 degrees, because Bullet treats narrower cones as hinges.
    return std::min(175.0f, std::max(4.0f, degrees)) * kDegreesToRadians;
}

}  // namespace

RagdollBone::RagdollBone(const Muscle& muscle, RagdollBone* parent) : MovingBody(*muscle.body), mParent(parent) {
    // Turn off gyroscopic forces, which Bullet enables by default.
    setFlags(0);
    for (Collider* collider : Owner().Object().GetComponents<Collider>()) mColliders.push_back(collider);
    if (!parent) return;

    // The joint twists about its x axis. Point this axis along the bone, from the object's position to the centre of
    // the collider. If they are at the same point, use the direction from the parent instead.
    const Vector3 position = GetTransform().Position();
    Vector3 along = mColliders.empty() ? Vector3() : mColliders[0]->GetBounds().center - position;
    if (along.Length() < 0.001f) along = position - parent->GetTransform().Position();
    mJointInBone = Quaternion::FromToRotation(Vector3::Right(), GetTransform().InverseTransformDirection(along));
    // `muscle.middle` rotates the bone from its current pose to the centre of the joint's range.
    const Quaternion middle = GetTransform().Rotation() * Quaternion::Euler(muscle.middle);
    mJointInParent = BonePose{position, middle * mJointInBone}.RelativeTo(parent->GetTransform());
    mJoint = std::make_unique<MuscleJoint>(*parent, *this);
    mJoint->setLimit(JointLimit(muscle.swing), JointLimit(muscle.swing), JointLimit(muscle.twist));
}

void RagdollBone::SetCollidersEnabled(bool on) {
    for (const auto& collider : mColliders) {
        if (collider) collider->SetEnabled(on);
    }
}

void RagdollBone::Begin(const BoneDrive& drive, float step) {
    // Update the body. The colliders determine its mass and inertia, and the spheres are relative to its centre of
    // mass.
    CollectSolids();
    // `ApplyForces` applies gravity in each sub-step.
    LoadFromOwner(mSolids, step, /*gravity=*/{0, 0, 0});
    // `LoadFromOwner` has set the real inertia, with which thin bones would make the solver unstable.
    IncreaseInertia();
    UpdateSpheres();

    // Set where the muscle and the pin move the bone in this step.
    mDrive = drive;
    mStep = step;
    SetGoal(drive.goal);
    if (mJoint) UpdateJoint();
}

void RagdollBone::CollectSolids() {
    mSolids.clear();
    for (const auto& collider : mColliders) {
        ColliderBody* part = collider && !collider->IsTrigger() ? ColliderBody::Of(*collider) : nullptr;
        if (part && part->World() && part->getCollisionShape()->isConvex()) mSolids.push_back(part);
    }
}

/// A thin bone that spins freely about its length would make the solver unstable. So double the inertia, and give each
/// axis at least half of the largest value.
void RagdollBone::IncreaseInertia() {
    btVector3 inertia = getLocalInertia() * 2;
    const float minInertia = std::max(inertia[inertia.maxAxis()] / 2, getMass() * kMinInertia);
    inertia.setMax(btVector3(1, 1, 1) * minInertia);
    setMassProps(getMass(), inertia);
    updateInertiaTensor();
}

/// Replaces each collider by a row of spheres, from one end to the other. Also measures the bone: `mReach` is the
/// distance to its farthest point, which limits the search for contacts. `mMinRadius` is the radius of its thinnest
/// collider: the bone's centre is kept half this distance away from scenery. The centre of a thick bone may also come
/// that near, so there is an upper limit.
void RagdollBone::UpdateSpheres() {
    mSpheres.clear();
    mReach = 0;
    mMinRadius = kMaxMinRadius;
    for (const ColliderBody* part : mSolids) {
        // The centres of neighbouring spheres are at most a diameter apart, unless there are too many. A collider that
        // is a sphere itself has no gaps.
        const Probe probe = Probe::InscribedIn(*part);
        const int gaps = std::min<float>(std::ceil(probe.halfAxis.length() / probe.radius), kMaxSpheres - 1);
        for (int i = 0; i <= gaps; ++i) {
            const float positionOnAxis = gaps > 0 ? 2.0f * i / gaps - 1 : 0;  // From -1 to 1.
            const btVector3 centre = probe.centre + probe.halfAxis * positionOnAxis;
            mSpheres.push_back({.centre = getWorldTransform().invXform(centre), .radius = probe.radius});
            mReach = std::max(mReach, mSpheres.back().centre.length() + probe.radius);
        }
        mMinRadius = std::min(mMinRadius, probe.radius);
    }
}

void RagdollBone::SetGoal(const BonePose& goal) {
    // Convert the pose of the object to that of the centre of mass.
    btTransform newGoal(ToBullet(goal.rotation), ToBullet(goal.position));
    newGoal.setOrigin(newGoal * -ObjectFromCentre());
    // After a teleport, there is no previous goal. In that case, the goal doesn't move during this step.
    mLastGoal = mGoal.value_or(newGoal);
    mGoal = newGoal;
}

void RagdollBone::UpdateJoint() {
    const BonePose joint = mJointInParent.ToWorld(mParent->GetTransform());
    const btTransform inWorld(ToBullet(joint.rotation), ToBullet(joint.position));
    // Bullet needs the pose of the joint relative to both centres of mass.
    mJoint->setFrames(mParent->getWorldTransform().inverseTimes(inWorld),
                      btTransform(ToBullet(mJointInBone), ObjectFromCentre()));
}

btTransform RagdollBone::GoalAt(float stepProgress) const {
    const Quaternion rotation =
        Slerp(FromBullet(mLastGoal.getRotation()), FromBullet(mGoal->getRotation()), stepProgress);
    return btTransform(ToBullet(rotation), mLastGoal.getOrigin().lerp(mGoal->getOrigin(), stepProgress));
}

void RagdollBone::ApplyForces(float stepProgress, float seconds, const btVector3& gravity) {
    const btVector3 fall = Owner().UseGravity() ? gravity * seconds : btVector3(0, 0, 0);
    setLinearVelocity(getLinearVelocity() + fall);
    if (connected && mDrive.pin > 0) Pin(stepProgress, seconds, fall);
    setLinearVelocity(ClampLength(getLinearVelocity(), kMaxSpeed));
    setAngularVelocity(ClampLength(getAngularVelocity(), kMaxSpin));
    if (Joint()) DriveJoint(stepProgress, seconds);
}

btQuaternion RagdollBone::RotationAtAnimatedAngle(float stepProgress) const {
    const btQuaternion animated = GoalAt(stepProgress).getRotation();
    const btQuaternion animatedParent = mParent->GoalAt(stepProgress).getRotation();
    return mParent->getOrientation() * animatedParent.inverse() * animated;
}

void RagdollBone::DriveJoint(float stepProgress, float seconds) {
    // The joint has one motor for two torques: the muscle turns the joint towards its animated angle, and friction
    // stops it. The motor is as strong as both together.
    // The muscle's torque grows with the square of its weight.
    const float muscleTorque = kMuscleTorque * mDrive.muscle * mDrive.muscle;
    const float frictionTorque = kJointFriction * mDrive.damper;
    mJoint->maxImpulse = (muscleTorque + frictionTorque) * getMass() * seconds;
    mJoint->targetSpin.setZero();
    if (muscleTorque <= 0) return;

    // The muscle turns the joint by at most half of the remaining angle per sub-step, so that it doesn't overshoot.
    const float endOfSubStep = stepProgress + seconds / mStep;
    const btVector3 remaining = BulletRotationVector(getOrientation(), RotationAtAnimatedAngle(endOfSubStep));
    const float muscleRate = std::min(kMuscleRate, 0.5f / seconds);
    // Friction slows the motor down: its target is the average of the muscle's spin and 0, weighted by the two torques.
    const float motorRate = muscleRate * muscleTorque / (muscleTorque + frictionTorque);
    mJoint->targetSpin = ClampLength(remaining * motorRate, kMaxSpin);
}

void RagdollBone::Pin(float stepProgress, float seconds, const btVector3& fall) {
    // The pin holds the bone up, so that it doesn't sag: take back part of the velocity that gravity has added.
    const btVector3 velocity = getLinearVelocity() - fall * mDrive.pin;
    // A spring pulls the bone to its animated position, and another one to its animated rotation. The goal also moves.
    const btTransform goal = GoalAt(stepProgress);
    const float rate = kPinRate * mDrive.pin * mDrive.pin;
    setLinearVelocity(PulledVelocity(velocity, /*offset=*/goal.getOrigin() - getWorldTransform().getOrigin(),
                                     /*goalVelocity=*/(mGoal->getOrigin() - mLastGoal.getOrigin()) / mStep, rate,
                                     seconds));
    setAngularVelocity(PulledVelocity(
        getAngularVelocity(), /*offset=*/BulletRotationVector(getOrientation(), goal.getRotation()),
        /*goalVelocity=*/BulletRotationVector(mLastGoal.getRotation(), mGoal->getRotation()) / mStep, rate, seconds));
}

void RagdollBone::FindContacts(PhysicsWorld& world, float seconds, std::vector<btManifoldPoint>& contacts) {
    // Find the scenery that the bone can reach in this sub-step. Look a bit farther than the current velocity requires,
    // because the joints may still speed the bone up.
    const btVector3 middle = getWorldTransform().getOrigin();
    const float room = (getLinearVelocity().length() + getAngularVelocity().length() * mReach) * seconds + 0.05f;
    const Probe surroundings{.centre = middle, .radius = mReach + room};
    mNearScenery.clear();
    world.VisitColliders(surroundings, /*direction=*/{0, 0, 0}, /*reach=*/0, Layers::Scenery(),
                         [&](ColliderBody& collider) {
                             if (collider.IsObstacle()) mNearScenery.push_back(&collider);
                         });

    for (const Probe& local : mSpheres) {
        const Probe sphere{.centre = getWorldTransform() * local.centre, .radius = local.radius};
        AddNearestContacts(sphere, local.centre, FindNearPoints(sphere, room), contacts);
    }
}

std::span<const RagdollBone::NearPoint> RagdollBone::FindNearPoints(const Probe& sphere, float room) {
    const btVector3 middle = getWorldTransform().getOrigin();
    mNearPoints.clear();
    for (const ColliderBody* collider : mNearScenery) {
        const bool isMesh = !collider->getCollisionShape()->isConvex();
        mPointsOfCollider.clear();
        // One end of the bone may be deep behind a triangle, as long as its middle isn't, so search up to `mReach`.
        sphere.AddNearPoints(*collider, /*maxDistance=*/room, /*maxDepth=*/mReach, mPointsOfCollider);
        for (const Probe::Contact& contact : mPointsOfCollider) {
            // A mesh has a point for each triangle, including those on the far side of a thin wall. They would pull the
            // bone through the wall. So ignore a triangle if the middle of the bone is clearly behind it.
            const float heightAboveTriangle = contact.normal.dot(middle - contact.point);
            if (isMesh && heightAboveTriangle < -sphere.radius / 2) continue;
            // All colliders of a bone are treated as if they had the friction of the first one.
            mNearPoints.push_back({contact, FrictionBetween(mSolids[0]->Owner(), collider->Owner())});
        }
    }
    std::ranges::sort(mNearPoints, {}, [](const NearPoint& near) { return near.contact.distance; });
    return mNearPoints;
}

void RagdollBone::AddNearestContacts(const Probe& sphere, const btVector3& localCentre,
                                     std::span<const NearPoint> nearPoints, std::vector<btManifoldPoint>& contacts) {
    const size_t firstOfSphere = contacts.size();
    for (const NearPoint& near : nearPoints) {
        if (contacts.size() - firstOfSphere == kMaxContacts) return;

        // Skip a point behind the surface at a nearer contact, which stops the sphere first.
        const Probe::Contact& contact = near.contact;
        const bool isHidden =
            std::ranges::any_of(std::span(contacts).subspan(firstOfSphere), [&](const btManifoldPoint& nearer) {
                return IsBehindSurface(contact.point, nearer.m_positionWorldOnB, nearer.m_normalWorldOnB);
            });
        if (isHidden) continue;

        btManifoldPoint& point = contacts.emplace_back(localCentre, contact.point, contact.normal, contact.distance);
        point.m_positionWorldOnA = sphere.centre - contact.normal * sphere.radius;
        point.m_positionWorldOnB = contact.point;
        point.m_combinedFriction = near.friction;
    }
}

void RagdollBone::Move(PhysicsWorld& world, float seconds) {
    btTransform next;
    predictIntegratedTransform(seconds, next);

    // The parent has already moved. Move the bone to it, so that there is no gap at the joint, which is at the position
    // of the bone's object.
    if (Joint()) {
        const btVector3 jointOnParent = mParent->getWorldTransform() * mJoint->getAFrame().getOrigin();
        const btVector3 jointOnBone = next * ObjectFromCentre();
        next.getOrigin() += jointOnParent - jointOnBone;
    }

    // If scenery is in the way, the gap remains until the bone can follow its parent again.
    StopAtScenery(world, next);
    setCenterOfMassTransform(next);
}

void RagdollBone::StopAtScenery(PhysicsWorld& world, btTransform& next) {
    const btVector3 start = getWorldTransform().getOrigin();
    const btVector3 movement = next.getOrigin() - start;
    const float length = movement.length();
    const bool hasDirection = length > 1e-6f;
    if (!hasDirection || !IsInRange(movement) || !IsInRange(start)) return;

    // Find the nearest obstacle on the way of the bone's centre.
    const btVector3 direction = movement / length;
    const float minDistance = mMinRadius / 2;
    const Probe ray{.centre = start};
    float reach = length + minDistance;
    std::optional<Probe::Contact> nearest;
    world.VisitColliders(ray, direction, reach, Layers::Scenery(), [&](ColliderBody& collider) {
        const auto hit = collider.IsObstacle() ? ray.Sweep(direction, reach, collider) : std::nullopt;
        if (!hit) return;
        nearest = hit;
        // From now on, only look for nearer obstacles.
        reach = hit->distance;
    });
    if (!nearest) return;

    next.setOrigin(start + direction * std::max(nearest->distance - minDistance, 0.0f));
    // Negative if the bone moves towards the obstacle.
    const float approach = std::min(getLinearVelocity().dot(nearest->normal), 0.0f);
    setLinearVelocity(getLinearVelocity() - nearest->normal * approach);
}

}  // namespace Quillory
