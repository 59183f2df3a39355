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
constexpr int kMaxSpheres = 6;
constexpr size_t kMaxContacts = 3;

btVector3 ClampLength(const btVector3& v, float maxLength) {
    const float length = v.length();
    return length <= maxLength ? v : std::isfinite(length) ? v * (maxLength / length) : btVector3(0, 0, 0);
}

btVector3 BulletRotationVector(const btQuaternion& from, const btQuaternion& to) {
    return ToBullet(RotationVector(FromBullet(from), FromBullet(to)));
}

float JointLimit(float degrees) {
    // Use at least 4 degrees, because Bullet treats narrower cones as hinges.
    return std::min(175.0f, std::max(4.0f, degrees)) * kDegreesToRadians;
}

}  // namespace

RagdollBone::RagdollBone(const Muscle& muscle, RagdollBone* parent) : MovingBody(*muscle.body), mParent(parent) {
    setFlags(0);
    for (Collider* collider : Owner().Object().GetComponents<Collider>()) mColliders.push_back(collider);
    if (!parent) return;
    const Vector3 position = GetTransform().Position();
    Vector3 along = mColliders.empty() ? Vector3() : mColliders[0]->GetBounds().center - position;
    if (along.Length() < 0.001f) along = position - parent->GetTransform().Position();
    mJointInBone = Quaternion::FromToRotation(Vector3::Right(), GetTransform().InverseTransformDirection(along));
    mJointInParent =
        BonePose{position, GetTransform().Rotation() * Quaternion::Euler(muscle.middle) * mJointInBone}.RelativeTo(
            parent->GetTransform());
    mJoint = std::make_unique<MuscleJoint>(*parent, *this);
    mJoint->setLimit(JointLimit(muscle.swing), JointLimit(muscle.swing), JointLimit(muscle.twist));
}

void RagdollBone::SetCollidersEnabled(bool on) {
    for (const auto& collider : mColliders) {
        if (collider) collider->SetEnabled(on);
    }
}

void RagdollBone::Begin(const BoneDrive& drive, float step) {
    mSolids.clear();
    for (const auto& collider : mColliders) {
        ColliderBody* part = collider && !collider->IsTrigger() ? ColliderBody::Of(*collider) : nullptr;
        if (part && part->World() && part->getCollisionShape()->isConvex()) mSolids.push_back(part);
    }
    Load(mSolids, step, {0, 0, 0});
    // Increase the inertia, because a thin bone that spins freely about its length makes the solver unstable.
    btVector3 inertia = getLocalInertia() * 2;
    inertia.setMax(btVector3(1, 1, 1) * std::max(inertia[inertia.maxAxis()] / 2, getMass() * 0.005f));
    setMassProps(getMass(), inertia);
    updateInertiaTensor();

    mSpheres.clear();
    mReach = 0;
    mMinRadius = 0.1f;
    for (const ColliderBody* part : mSolids) {
        const Probe probe = Probe::InscribedIn(*part);
        const int gaps = std::min<float>(std::ceil(probe.halfAxis.length() / probe.radius), kMaxSpheres - 1);
        for (int i = 0; i <= gaps; ++i) {
            const btVector3 centre = probe.centre + probe.halfAxis * (gaps ? 2.0f * i / gaps - 1 : 0);
            mSpheres.push_back({getWorldTransform().invXform(centre), {0, 0, 0}, probe.radius});
            mReach = std::max(mReach, mSpheres.back().centre.length() + probe.radius);
        }
        mMinRadius = std::min(mMinRadius, probe.radius);
    }

    mDrive = drive;
    mStep = step;
    btTransform goal(ToBullet(drive.goal.rotation), ToBullet(drive.goal.position));
    goal.setOrigin(goal * -Origin());
    mLastGoal = mGoal.value_or(goal);
    mGoal = goal;
    if (!mJoint) return;
    const BonePose joint = mJointInParent.ToWorld(mParent->GetTransform());
    const btTransform inWorld(ToBullet(joint.rotation), ToBullet(joint.position));
    mJoint->setFrames(mParent->getWorldTransform().inverseTimes(inWorld),
                      btTransform(ToBullet(mJointInBone), Origin()));
}

btTransform RagdollBone::GoalAt(float part) const {
    const Quaternion rotation = Slerp(FromBullet(mLastGoal.getRotation()), FromBullet(mGoal->getRotation()), part);
    return btTransform(ToBullet(rotation), mLastGoal.getOrigin().lerp(mGoal->getOrigin(), part));
}

void RagdollBone::ApplyForces(float part, float seconds, const btVector3& gravity) {
    const btVector3 fall = Owner().UseGravity() ? gravity * seconds : btVector3(0, 0, 0);
    setLinearVelocity(getLinearVelocity() + fall);
    if (connected && mDrive.pin > 0) Pin(part, seconds, fall);
    setLinearVelocity(ClampLength(getLinearVelocity(), kMaxSpeed));
    setAngularVelocity(ClampLength(getAngularVelocity(), kMaxSpin));
    if (!Joint()) return;

    const float strength = kMuscleTorque * mDrive.muscle * mDrive.muscle, friction = kJointFriction * mDrive.damper;
    mJoint->impulse = (strength + friction) * getMass() * seconds;
    mJoint->spin.setZero();
    if (strength <= 0) return;
    const float end = part + seconds / mStep;
    const btQuaternion goalRotation =
        mParent->getOrientation() * mParent->GoalAt(end).getRotation().inverse() * GoalAt(end).getRotation();
    const float rate = std::min(kMuscleRate, 0.5f / seconds) * strength / (strength + friction);
    mJoint->spin = ClampLength(BulletRotationVector(getOrientation(), goalRotation) * rate, kMaxSpin);
}

void RagdollBone::Pin(float part, float seconds, const btVector3& fall) {
    // Calculate the velocity at the end of the sub-step. This implicit integration is stable even for a very stiff
    // spring.
    const float rate = kPinRate * mDrive.pin * mDrive.pin, spring = rate * rate * seconds, damper = 2 * rate * seconds;
    const auto pulled = [&](const btVector3& velocity, const btVector3& offset, const btVector3& goalMovement) {
        const btVector3 goalVelocity = goalMovement / mStep;
        return goalVelocity + (velocity - goalVelocity + offset * spring) / (1 + damper + spring * seconds);
    };
    const btTransform goal = GoalAt(part);
    setLinearVelocity(pulled(getLinearVelocity() - fall * mDrive.pin,
                             goal.getOrigin() - getWorldTransform().getOrigin(),
                             mGoal->getOrigin() - mLastGoal.getOrigin()));
    setAngularVelocity(pulled(getAngularVelocity(), BulletRotationVector(getOrientation(), goal.getRotation()),
                              BulletRotationVector(mLastGoal.getRotation(), mGoal->getRotation())));
}

void RagdollBone::FindContacts(PhysicsWorld& world, float seconds, std::vector<btManifoldPoint>& contacts) {
    const btVector3 middle = getWorldTransform().getOrigin();
    // Look a bit farther than the current velocity requires, because the joints may still speed the bone up.
    const float room = (getLinearVelocity().length() + getAngularVelocity().length() * mReach) * seconds + 0.05f;
    mAround.clear();
    world.VisitColliders({middle, {0, 0, 0}, mReach + room}, {0, 0, 0}, 0, Layers::Scenery(),
                         [&](ColliderBody& collider) {
                             if (collider.IsObstacle()) mAround.push_back(&collider);
                         });
    for (const Probe& local : mSpheres) {
        const Probe sphere{getWorldTransform() * local.centre, {0, 0, 0}, local.radius};
        mNear.clear();
        for (const ColliderBody* collider : mAround) {
            mFound.clear();
            sphere.AddNearPoints(*collider, room, mReach, mFound);
            for (const Probe::Contact& contact : mFound) {
                // Ignore the far side of a thin wall. It would pull the bone through the wall.
                const bool behind = contact.normal.dot(middle - contact.point) < -sphere.radius / 2;
                if (behind && !collider->getCollisionShape()->isConvex()) continue;
                mNear.emplace_back(contact, FrictionBetween(mSolids[0]->Owner(), collider->Owner()));
            }
        }
        std::ranges::sort(mNear, {}, [](const auto& near) { return near.first.distance; });
        const size_t first = contacts.size();
        for (const auto& [contact, friction] : mNear) {
            const auto hides = [point = contact.point](const btManifoldPoint& kept) {
                return Probe::Contact{0, kept.m_positionWorldOnB, kept.m_normalWorldOnB}.Hides(point);
            };
            if (contacts.size() - first == kMaxContacts || std::any_of(contacts.begin() + first, contacts.end(), hides))
                continue;
            btManifoldPoint& point =
                contacts.emplace_back(local.centre, contact.point, contact.normal, contact.distance);
            point.m_positionWorldOnA = sphere.centre - contact.normal * sphere.radius;
            point.m_positionWorldOnB = contact.point;
            point.m_combinedFriction = friction;
        }
    }
}

void RagdollBone::Move(PhysicsWorld& world, float seconds) {
    const btVector3 start = getWorldTransform().getOrigin();
    btTransform next;
    predictIntegratedTransform(seconds, next);
    if (Joint()) {
        next.getOrigin() += mParent->getWorldTransform() * mJoint->getAFrame().getOrigin() - next * Origin();
    }
    const btVector3 movement = next.getOrigin() - start;
    if (const float length = movement.length(); length > 1e-6f && IsInRange(movement) && IsInRange(start)) {
        const btVector3 direction = movement / length;
        const float minDistance = mMinRadius / 2;
        const Probe ray{start};
        float reach = length + minDistance;
        std::optional<Probe::Contact> nearest;
        world.VisitColliders(ray, direction, reach, Layers::Scenery(), [&](ColliderBody& collider) {
            const auto hit = collider.IsObstacle() ? ray.Sweep(direction, reach, collider) : std::nullopt;
            if (hit) reach = (nearest = hit)->distance;
        });
        if (nearest) {
            next.setOrigin(start + direction * std::max(reach - minDistance, 0.0f));
            setLinearVelocity(getLinearVelocity() -
                              nearest->normal * std::min(getLinearVelocity().dot(nearest->normal), 0.0f));
        }
    }
    setCenterOfMassTransform(next);
}

}  // namespace Quillory
