#pragma once

#include <btBulletDynamicsCommon.h>

#include "engine/physics/Collider.h"
#include "engine/scene/TransformFollower.h"

namespace Quillory {

class DynamicBody;
class PhysicsWorld;

/// Represents a collider in the physics world. Changes to the collider's object are applied before the next query or
/// step.
class ColliderBody final : public btCollisionObject, TransformFollower {
public:
    explicit ColliderBody(Collider& collider);
    ~ColliderBody() override;

    /// Applies the pending changes of all colliders. Call this before a query or step of any world.
    static void CatchUpAll();

    static void CatchUpLaterBelow(const SceneObject& object);
    /// Returns null while the collider is disabled.
    static ColliderBody* Of(const Collider& collider) { return collider.mBody.get(); }
    /// Returns the colliders that belong to a `Rigidbody`.
    static const std::vector<ColliderBody*>& WithBodies();

    Collider& Owner() const { return mCollider; }
    int Layer() const { return mCollider.Object().Layer(); }
    /// The moving body that this collider is part of, or null. If there is one, other bodies collide with it instead of
    /// this collider.
    DynamicBody* Carrier() const { return mCarrier; }
    void SetCarrier(DynamicBody* carrier);
    Rigidbody* Attached() const { return mAttached; }
    /// Returns whether moving bodies collide with the collider itself. False for triggers, and for parts of a moving or
    /// jointed body.
    bool Stands() const;
    /// Returns whether the collider's object, or one above it, is in a pool. Such objects are on the layer "PoolItem".
    bool Parked() const;
    /// Returns null while the collider has no shape.
    PhysicsWorld* World() const { return getBroadphaseHandle() ? mWorld : nullptr; }
    uint64_t Age() const { return mCollider.mAge; }
    uint64_t Turn() const { return mCollider.mTurn; }

    void CatchUpLater();

    /// Whether the collider is in its world's list of triggers.
    bool listed = false;

private:
    void OnMoved() override { CatchUpLater(); }
    void CatchUp();
    bool TakePlace(const Transform& place);
    void LeaveWorld();
    void Attach(Rigidbody* body);

    Collider& mCollider;
    std::shared_ptr<const ColliderShape> mShape;
    /// The world that the collider was last added to. If there is no broadphase handle, this world may no longer exist.
    PhysicsWorld* mWorld = nullptr;
    DynamicBody* mCarrier = nullptr;
    /// Only up to date after `CatchUp`.
    Rigidbody* mAttached = nullptr;
    /// Index in the list of colliders with pending changes; -1 if there are none.
    int mWaits = -1;
};

}  // namespace Quillory
