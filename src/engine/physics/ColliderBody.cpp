#include "engine/physics/ColliderBody.h"

#include "engine/base/Debug.h"
#include "engine/physics/ColliderShape.h"
#include "engine/physics/DynamicBody.h"
#include "engine/physics/PhysicsWorld.h"

namespace Quillory {

namespace {

struct WaitingColliders {
    std::vector<ColliderBody*> list;

    static std::vector<ColliderBody*>& List() { return Runtime::State<WaitingColliders>().list; }
};

}  // namespace

ColliderBody::ColliderBody(Collider& collider) : TransformFollower(collider.GetTransform()), mCollider(collider) {
    setActivationState(ISLAND_SLEEPING);
    CatchUpLater();
}

ColliderBody::~ColliderBody() {
    SetCarrier(nullptr);
    LeaveWorld();
    if (mWaits >= 0) WaitingColliders::List()[mWaits] = nullptr;
}

void ColliderBody::LeaveWorld() {
    if (getBroadphaseHandle()) mWorld->Remove(*this);
}

void ColliderBody::CatchUpLater() {
    if (mWaits >= 0) return;
    auto& waiting = WaitingColliders::List();
    mWaits = static_cast<int>(waiting.size());
    waiting.push_back(this);
}

void ColliderBody::CatchUpAll() {
    auto& waiting = WaitingColliders::List();
    for (size_t i = 0; i < waiting.size(); ++i) {
        if (waiting[i]) waiting[i]->CatchUp();
    }
    waiting.clear();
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
    const Transform& place = mCollider.GetTransform();
    if (PhysicsWorld& world = PhysicsWorld::Of(place); mWorld != &world) {
        LeaveWorld();
        mWorld = &world;
    }
    if (mReshape || !(place.LossyScale() == mScale)) {
        mReshape = false;
        mScale = place.LossyScale();
        SetCarrier(nullptr);
        LeaveWorld();
        mShape = mCollider.MakeShape(mScale);
        setCollisionShape(mShape ? mShape->form.get() : nullptr);
    }
    if (!mShape || !TakePlace(place)) {
        LeaveWorld();
        return SetCarrier(nullptr);
    }
    SetCarrier(mWorld->CarrierOf(place));
    mWorld->Refresh(*this);
}

bool ColliderBody::TakePlace(const Transform& place) {
    const Vector3 centre = place.Position() + place.Rotation() * mShape->centre;
    setWorldTransform(btTransform(ToBullet(place.Rotation()), ToBullet(centre)));
    btVector3 low, high;
    mShape->form->getAabb(getWorldTransform(), low, high);
    if (Measurable(low) && Measurable(high)) return true;
    Debug::LogError("The collider of {0} has no measurable size", mCollider.Object().Name());
    return false;
}

}  // namespace Quillory
