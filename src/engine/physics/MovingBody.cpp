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

    float volume = 0;
    for (const ColliderBody* part : solids) {
        volume += VolumeOf(*part);
        mCentre += objectPose.invXform(part->getWorldTransform().getOrigin()) * VolumeOf(*part);
    }
    mCentre /= volume;

    // Add up the moments of inertia of all parts about the axes of the object.
    btVector3 inertia(0, 0, 0);
    for (const ColliderBody* part : solids) {
        const float partMass = mass * VolumeOf(*part) / volume;
        const btTransform local = objectPose.inverseTimes(part->getWorldTransform());
        const btVector3 offset = local.getOrigin() - mCentre;
        btVector3 partInertia;
        part->getCollisionShape()->calculateLocalInertia(partMass, partInertia);
        for (int axis = 0; axis < 3; ++axis) {
            // `partInertia` is about the part's own axes. The squares of this row are the weights with which they
            // contribute to the object's axis.
            const btVector3& row = local.getBasis()[axis];
            const float ownInertia = partInertia.dot(row * row);
            // Parallel axis theorem: a part away from the axis adds its mass, times the squared distance.
            const float squaredDistance = offset.length2() - offset[axis] * offset[axis];
            inertia[axis] += ownInertia + partMass * squaredDistance;
        }
    }
    setMassProps(mass, inertia);
}

void MovingBody::LoadFromOwner(std::span<ColliderBody* const> solids, float step, const btVector3& gravity) {
    const btTransform objectPose(ToBullet(GetTransform().Rotation()), ToBullet(GetTransform().Position()));
    UpdateMass(solids, objectPose);
    mLoaded = btTransform(objectPose.getBasis(), objectPose * mCentre);
    setCenterOfMassTransform(mLoaded);

    const Rigidbody::ForceSums forces = std::exchange(mOwner.mForces, {});
    const Rigidbody::ForceSums impulses = std::exchange(mOwner.mImpulses, {});

    // Forces act during the whole step. Impulses are already part of `mVelocity`: they changed it when they were
    // applied.
    btVector3 velocity = ToBullet(mOwner.mVelocity + forces.all * (step * getInvMass()));
    if (mOwner.mUseGravity) velocity += gravity * step;
    setLinearVelocity(velocity * std::max(1 - mOwner.mDrag * step, 0.0f));

    // Both forces and impulses change the angular velocity here. Their torques were added up about the position of the
    // object. Convert the sum to the torque about the centre of mass.
    const Vector3 impulseAtPoints = forces.atPoints * step + impulses.atPoints;
    const btVector3 centreOffset = objectPose.getBasis() * mCentre;
    const btVector3 angularImpulse =
        ToBullet(forces.torque * step + impulses.torque) - centreOffset.cross(ToBullet(impulseAtPoints));
    const btVector3 spin = ToBullet(mOwner.mAngularVelocity) + getInvInertiaTensorWorld() * angularImpulse;
    setAngularVelocity(spin * std::max(1 - mOwner.mAngularDrag * step, 0.0f));
}

void MovingBody::StoreToOwner() {
    const btTransform& now = getWorldTransform();
    const bool isValid = FromBullet(getLinearVelocity()).Finite() && FromBullet(getAngularVelocity()).Finite() &&
                         IsInRange(now.getOrigin());
    mOwner.mVelocity = isValid ? FromBullet(getLinearVelocity()) : Vector3();
    mOwner.mAngularVelocity = isValid ? FromBullet(getAngularVelocity()) : Vector3();
    if (!isValid) return;

    if (!mOwner.mLockRotation) {
        const Vector3 objectPosition = FromBullet(now * Origin());
        GetTransform().SetPositionAndRotation(objectPosition, FromBullet(now.getRotation()));
        return;
    }
    // While the rotation is locked, the centre of mass is at the position of the object. If the object stands still,
    // its transform isn't changed, and notifies no listeners.
    const bool hasMoved = now.getOrigin() != mLoaded.getOrigin();
    if (hasMoved) GetTransform().SetPosition(FromBullet(now.getOrigin()));
}

}  // namespace Quillory
