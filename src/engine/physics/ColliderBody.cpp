#include "engine/physics/ColliderBody.h"

#include "engine/base/Debug.h"
#include "engine/physics/ColliderShape.h"
#include "engine/physics/DynamicBody.h"
#include "engine/physics/PhysicsWorld.h"

namespace Quillory {

ColliderBody::ColliderBody(Collider& collider) : TransformFollower(collider.GetTransform()), mCollider(collider) {
    setActivationState(ISLAND_SLEEPING);
    CatchUpLater();
}

ColliderBody::~ColliderBody() {
    SetCarrier(nullptr);
    LeaveWorld();
    if (mWaits >= 0) PhysicsWorld::Get().Forget(mWaits);
}

void ColliderBody::LeaveWorld() {
    if (getBroadphaseHandle()) PhysicsWorld::Get().Remove(*this);
}

void ColliderBody::CatchUpLater() {
    if (mWaits < 0) mWaits = PhysicsWorld::Get().Await(*this);
}

void ColliderBody::Reshape() {
    mReshape = true;
    CatchUpLater();
}

void ColliderBody::SetCarrier(DynamicBody* carrier) {
    if (carrier == mCarrier) return;
    if (mCarrier) mCarrier->Drop(*this);
    mCarrier = carrier;
    if (mCarrier) mCarrier->Take(*this);
}

void ColliderBody::CatchUp() {
    mWaits = -1;
    PhysicsWorld& world = PhysicsWorld::Get();
    const Transform& place = mCollider.GetTransform();
    if (mReshape || !(place.LossyScale() == mScale)) {
        mReshape = false;
        mScale = place.LossyScale();
        LeaveWorld();
        mShape = mCollider.MakeShape(mScale);
        setCollisionShape(mShape ? mShape->form.get() : nullptr);
    }
    SetCarrier(mShape ? world.CarrierOf(place) : nullptr);
    if (!mShape) return;

    const Vector3 centre = place.Position() + place.Rotation() * mShape->centre;
    setWorldTransform(btTransform(ToBullet(place.Rotation()), ToBullet(centre)));
    btVector3 low, high;
    mShape->form->getAabb(getWorldTransform(), low, high);
    if (!FromBullet(high - low).Finite()) {
        LeaveWorld();
        return Debug::LogError("The collider of {0} has no measurable size", mCollider.Object().Name());
    }
    world.Refresh(*this);
}

}  // namespace Quillory
