#include "engine/physics/ColliderBody.h"

#include "engine/base/Debug.h"
#include "engine/physics/ColliderShape.h"
#include "engine/physics/DynamicBody.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/Layers.h"

namespace Quillory {

namespace {

struct WaitingColliders {
    std::vector<ColliderBody*> list;

    static std::vector<ColliderBody*>& List() { return Runtime::State<WaitingColliders>().list; }
};

struct AttachedColliders {
    std::vector<ColliderBody*> list;
};

}  // namespace

ColliderBody::ColliderBody(Collider& collider) : TransformFollower(collider.GetTransform()), mCollider(collider) {
    setActivationState(ISLAND_SLEEPING);
    CatchUpLater();
}

ColliderBody::~ColliderBody() {
    SetCarrier(nullptr);
    Attach(nullptr);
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

void ColliderBody::CatchUpLaterBelow(const SceneObject& object) {
    for (Collider* collider : object.GetComponentsInChildren<Collider>(true)) {
        if (collider->mBody) collider->mBody->CatchUpLater();
    }
}

const std::vector<ColliderBody*>& ColliderBody::WithBodies() {
    return Runtime::State<AttachedColliders>().list;
}

void ColliderBody::Attach(Rigidbody* body) {
    if (body && !mAttached) Runtime::State<AttachedColliders>().list.push_back(this);
    if (!body && mAttached) std::erase(Runtime::State<AttachedColliders>().list, this);
    mAttached = body;
}

bool ColliderBody::Stands() const {
    return !mCollider.IsTrigger() && !mCarrier && !(mAttached && mAttached->IsJointed());
}

bool ColliderBody::Parked() const {
    static const int kPool = Layers::NameToLayer("PoolItem");
    for (const Transform* place = &mCollider.GetTransform(); place; place = place->Parent()) {
        if (place->Object().Layer() == kPool) return true;
    }
    return false;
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
    Attach(Rigidbody::Above(place));
    if (const auto& shape = mCollider.Shape(); shape != mShape) {
        SetCarrier(nullptr);
        LeaveWorld();
        mShape = shape;
        setCollisionShape(mShape ? mShape->form.get() : nullptr);
    }
    if (!mShape || !TakePlace(place)) {
        LeaveWorld();
        return SetCarrier(nullptr);
    }
    SetCarrier(mAttached && !mAttached->IsJointed() ? mWorld->CarrierOf(place) : nullptr);
    mWorld->Refresh(*this);
}

bool ColliderBody::TakePlace(const Transform& place) {
    setWorldTransform(mShape->At(place.Position(), place.Rotation()));
    btVector3 low, high;
    mShape->form->getAabb(getWorldTransform(), low, high);
    if (Measurable(low) && Measurable(high)) return true;
    Debug::LogError("The collider of {0} has no measurable size", mCollider.Object().Name());
    return false;
}

}  // namespace Quillory
