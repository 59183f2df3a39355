#include "engine/physics/MovingBody.h"

#include "engine/physics/ColliderBody.h"
#include "engine/physics/ColliderShape.h"
#include "engine/physics/Rigidbody.h"

namespace Quillory {

namespace {

/// Returns the volume of the bounding box, which is accurate enough for distributing the mass among the parts.
float VolumeOf(const ColliderBody& part) {
    btVector3 low, high;
    part.getCollisionShape()->getAabb(btTransform::getIdentity(), low, high);
    const btVector3 size = high - low;
    return size.x() * size.y() * size.z();
}

/// Returns the moments of inertia of a part about three axes that are parallel to those of the object, and meet at
/// `centre`. `pose` is the pose of the part relative to the object.
btVector3 InertiaOf(const ColliderBody& part, float mass, const btTransform& pose, const btVector3& centre) {
    btVector3 ownInertia;
    part.getCollisionShape()->calculateLocalInertia(mass, ownInertia);
    const btVector3 offset = pose.getOrigin() - centre;
    btVector3 inertia(0, 0, 0);
    for (int axis = 0; axis < 3; ++axis) {
        // `ownInertia` is about the part's own axes. The squares of this row are the weights with which they contribute
        // to the object's axis.
        const btVector3& row = pose.getBasis()[axis];
        // Parallel axis theorem: a part away from the axis adds its mass, times the squared distance.
        const float squaredDistance = offset.length2() - offset[axis] * offset[axis];
        inertia[axis] = ownInertia.dot(row * row) + mass * squaredDistance;
    }
    return inertia;
}

}  // namespace

Transform& MovingBody::GetTransform() const {
    return mOwner.GetTransform();
}

void MovingBody::UpdateMass(std::span<ColliderBody* const> solids, const btTransform& objectPose) {
    // Bullet treats a body without mass as immovable.
    const float mass = std::max(mOwner.mMass, 0.001f);
    mCentre.setZero();
    // Bullet never rotates a body whose inertia is zero.
    if (mOwner.mLockRotation || solids.empty()) return setMassProps(mass, {0, 0, 0});

    // The centre of mass is the mean of the parts' centres, weighted by their volumes.
    float volume = 0;
    for (const ColliderBody* part : solids) {
        volume += VolumeOf(*part);
        mCentre += objectPose.invXform(part->getWorldTransform().getOrigin()) * VolumeOf(*part);
    }
    mCentre /= volume;

    btVector3 inertia(0, 0, 0);
    for (const ColliderBody* part : solids) {
        const float partMass = mass * VolumeOf(*part) / volume;
        inertia += InertiaOf(*part, partMass, objectPose.inverseTimes(part->getWorldTransform()), mCentre);
    }
    setMassProps(mass, inertia);
}

void MovingBody::LoadFromOwner(std::span<ColliderBody* const> solids, float step, const btVector3& gravity) {
    const btTransform objectPose(ToBullet(GetTransform().Rotation()), ToBullet(GetTransform().Position()));
    UpdateMass(solids, objectPose);
    mLoaded = btTransform(objectPose.getBasis(), objectPose * mCentre);
    setCenterOfMassTransform(mLoaded);

    LoadVelocity(step, gravity);
    LoadAngularVelocity(step);
    mOwner.mForces = mOwner.mImpulses = {};
}

void MovingBody::LoadVelocity(float step, const btVector3& gravity) {
    // Forces act during the whole step. Impulses are already part of `mVelocity`: they changed it when they were
    // applied.
    btVector3 velocity = ToBullet(mOwner.mVelocity + mOwner.mForces.all * (step * getInvMass()));
    if (mOwner.mUseGravity) velocity += gravity * step;
    setLinearVelocity(velocity * std::max(1 - mOwner.mDrag * step, 0.0f));
}

void MovingBody::LoadAngularVelocity(float step) {
    // Unlike the velocity, `mAngularVelocity` doesn't contain the impulses yet, because their effect depends on the
    // inertia, which is only known now. So add up what forces and impulses do in this step. `atPoints` is the sum of
    // those that were applied at a point, and `torque` is their torque.
    const Rigidbody::ForceSums &forces = mOwner.mForces, &impulses = mOwner.mImpulses;
    const btVector3 impulse = ToBullet(forces.atPoints * step + impulses.atPoints);
    const btVector3 spinAboutObject = ToBullet(forces.torque * step + impulses.torque);
    // The torques are about the position of the object, but the body rotates about its centre of mass.
    const btVector3 centreOffset = mLoaded.getBasis() * mCentre;
    const btVector3 spinAboutCentre = spinAboutObject - centreOffset.cross(impulse);
    const btVector3 velocity = ToBullet(mOwner.mAngularVelocity) + getInvInertiaTensorWorld() * spinAboutCentre;
    setAngularVelocity(velocity * std::max(1 - mOwner.mAngularDrag * step, 0.0f));
}

void MovingBody::StoreToOwner() {
    const btTransform& now = getWorldTransform();
    const bool isValid = FromBullet(getLinearVelocity()).Finite() && FromBullet(getAngularVelocity()).Finite() &&
                         IsInRange(now.getOrigin());
    mOwner.mVelocity = isValid ? FromBullet(getLinearVelocity()) : Vector3();
    mOwner.mAngularVelocity = isValid ? FromBullet(getAngularVelocity()) : Vector3();
    if (!isValid) return;

    if (!mOwner.mLockRotation) {
        const Vector3 objectPosition = FromBullet(now * ObjectFromCentre());
        GetTransform().SetPositionAndRotation(objectPosition, FromBullet(now.getRotation()));
        return;
    }
    // While the rotation is locked, the centre of mass is at the position of the object. If the object stands still,
    // its transform isn't changed, and notifies no listeners.
    const bool hasMoved = now.getOrigin() != mLoaded.getOrigin();
    if (hasMoved) GetTransform().SetPosition(FromBullet(now.getOrigin()));
}

}  // namespace Quillory
