#include "engine/physics/ColliderBody.h"

#include "engine/base/Debug.h"
#include "engine/physics/ColliderShape.h"
#include "engine/physics/DynamicBody.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/Layers.h"

namespace Quillory {

namespace {

struct ChangedColliders {
    std::vector<ColliderBody*> list;

    static std::vector<ColliderBody*>& List() { return Runtime::State<ChangedColliders>().list; }
};

struct AttachedColliders {
    std::vector<ColliderBody*> list;
};

}  // namespace

ColliderBody::ColliderBody(Collider& collider) : TransformListener(collider.GetTransform()), mCollider(collider) {
    setActivationState(ISLAND_SLEEPING);
    MarkChanged();
}

ColliderBody::~ColliderBody() {
    RemoveFromPhysics();
    SetAttached(nullptr);
    if (mChangedIndex >= 0) ChangedColliders::List()[mChangedIndex] = nullptr;
}

void ColliderBody::LeaveWorld() {
    if (getBroadphaseHandle()) mWorld->Remove(*this);
}

void ColliderBody::RemoveFromPhysics() {
    SetCarrier(nullptr);
    LeaveWorld();
}

void ColliderBody::MarkChanged() {
    if (mChangedIndex >= 0) return;
    auto& waiting = ChangedColliders::List();
    mChangedIndex = static_cast<int>(waiting.size());
    waiting.push_back(this);
}

void ColliderBody::ApplyAllChanges() {
    auto& waiting = ChangedColliders::List();
    // Bodies that are marked during the loop are added to the end of the list, and handled as well. An entry is null if
    // its body has been destroyed.
    for (size_t i = 0; i < waiting.size(); ++i) {
        if (waiting[i]) waiting[i]->ApplyChanges();
    }
    waiting.clear();
}

void ColliderBody::MarkChangedBelow(const SceneObject& object) {
    for (Collider* collider : object.GetComponentsInChildren<Collider>(/*withInactive=*/true)) {
        if (collider->mBody) collider->mBody->MarkChanged();
    }
}

const std::vector<ColliderBody*>& ColliderBody::AllAttached() {
    return Runtime::State<AttachedColliders>().list;
}

void ColliderBody::SetAttached(Rigidbody* body) {
    if (body && !mAttached) Runtime::State<AttachedColliders>().list.push_back(this);
    if (!body && mAttached) std::erase(Runtime::State<AttachedColliders>().list, this);
    mAttached = body;
}

bool ColliderBody::IsObstacle() const {
    return !mCollider.IsTrigger() && !mCarrier && !(mAttached && mAttached->IsJointed());
}

bool ColliderBody::IsPooled() const {
    static const int kPool = Layers::NameToLayer("PoolItem");
    for (const Transform* transform = &mCollider.GetTransform(); transform; transform = transform->Parent()) {
        if (transform->Object().Layer() == kPool) return true;
    }
    return false;
}

void ColliderBody::SetCarrier(DynamicBody* carrier) {
    if (carrier == mCarrier) return;
    if (mCarrier) mCarrier->RemovePart(*this);
    mCarrier = carrier;
    if (mCarrier) mCarrier->AddPart(*this);
}

/// Brings the body up to date after its collider, its `Rigidbody` or its position has changed.
void ColliderBody::ApplyChanges() {
    // From now on, `MarkChanged` adds the body to the list again.
    mChangedIndex = -1;
    const Transform& transform = mCollider.GetTransform();

    // The object may have been moved to another world. `Refresh` adds the collider to the new one.
    if (PhysicsWorld& world = PhysicsWorld::Of(transform); mWorld != &world) {
        LeaveWorld();
        mWorld = &world;
    }
    SetAttached(Rigidbody::FindInParents(transform));

    // The moving body and the world still refer to the old shape, so remove the collider before the shape is destroyed.
    if (const auto& shape = mCollider.Shape(); shape != mShape) {
        RemoveFromPhysics();
        mShape = shape;
        setCollisionShape(mShape ? mShape->form.get() : nullptr);
    }

    // This fails if the collider is infinitely large or too far away.
    const bool canCollide = mShape && UpdateTransform(transform);
    if (!canCollide) return RemoveFromPhysics();

    // If Bullet simulates the `Rigidbody`, the collider becomes part of its moving body, the carrier. It has none if
    // the `Rigidbody` is disabled or kinematic, or if its joints belong to a ragdoll, which moves the bodies itself.
    const bool canHaveCarrier = mAttached && !mAttached->IsJointed();
    SetCarrier(canHaveCarrier ? mWorld->CarrierOf(transform) : nullptr);
    mWorld->Refresh(*this);
}

bool ColliderBody::UpdateTransform(const Transform& transform) {
    setWorldTransform(mShape->At(transform.Position(), transform.Rotation()));
    btVector3 low, high;
    mShape->form->getAabb(getWorldTransform(), low, high);
    if (IsInRange(low) && IsInRange(high)) return true;
    Debug::LogError("The collider of {0} is infinitely large or too far away", mCollider.Object().Name());
    return false;
}

}  // namespace Quillory
