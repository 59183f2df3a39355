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
    if (mOwner.mLockRotation || solids.empty()) return setMassProps(mass, {0, 0, 0});

    float volume = 0;
    for (const ColliderBody* part : solids) {
        volume += VolumeOf(*part);
        mCentre += objectPose.invXform(part->getWorldTransform().getOrigin()) * VolumeOf(*part);
    }
    mCentre /= volume;
    btVector3 inertia(0, 0, 0);
    for (const ColliderBody* part : solids) {
        const float share = mass * VolumeOf(*part) / volume;
        const btTransform local = objectPose.inverseTimes(part->getWorldTransform());
        const btVector3 arm = local.getOrigin() - mCentre;
        btVector3 localInertia;
        part->getCollisionShape()->calculateLocalInertia(share, localInertia);
        for (int axis = 0; axis < 3; ++axis) {
            const btVector3& row = local.getBasis()[axis];
            inertia[axis] += localInertia.dot(row * row) + share * (arm.length2() - arm[axis] * arm[axis]);
        }
    }
    setMassProps(mass, inertia);
}

void MovingBody::Load(std::span<ColliderBody* const> solids, float step, const btVector3& gravity) {
    const btTransform objectPose(ToBullet(GetTransform().Rotation()), ToBullet(GetTransform().Position()));
    UpdateMass(solids, objectPose);
    mLoaded = btTransform(objectPose.getBasis(), objectPose * mCentre);
    setCenterOfMassTransform(mLoaded);

    const Rigidbody::ForceSums forces = std::exchange(mOwner.mForces, {}),
                               impulses = std::exchange(mOwner.mImpulses, {});
    btVector3 velocity = ToBullet(mOwner.mVelocity + forces.all * (step * getInvMass()));
    if (mOwner.mUseGravity) velocity += gravity * step;
    setLinearVelocity(velocity * std::max(1 - mOwner.mDrag * step, 0.0f));

    const btVector3 moment =
        ToBullet(forces.moment * step + impulses.moment) -
        (objectPose.getBasis() * mCentre).cross(ToBullet(forces.atPoints * step + impulses.atPoints));
    const btVector3 spin = ToBullet(mOwner.mAngularVelocity) + getInvInertiaTensorWorld() * moment;
    setAngularVelocity(spin * std::max(1 - mOwner.mAngularDrag * step, 0.0f));
}

void MovingBody::Store() {
    const btTransform& now = getWorldTransform();
    const bool sound = FromBullet(getLinearVelocity()).Finite() && FromBullet(getAngularVelocity()).Finite() &&
                       IsInRange(now.getOrigin());
    mOwner.mVelocity = sound ? FromBullet(getLinearVelocity()) : Vector3();
    mOwner.mAngularVelocity = sound ? FromBullet(getAngularVelocity()) : Vector3();
    if (!sound) return;
    if (!mOwner.mLockRotation) {
        GetTransform().SetPositionAndRotation(FromBullet(now * Origin()), FromBullet(now.getRotation()));
    } else if (now.getOrigin() != mLoaded.getOrigin()) {
        GetTransform().SetPosition(FromBullet(now.getOrigin()));
    }
}

}  // namespace Quillory
