#pragma once

#include <btBulletDynamicsCommon.h>

#include "engine/physics/Collider.h"
#include "engine/scene/TransformListener.h"

namespace Quillory {

class DynamicBody;
class PhysicsWorld;

/// Represents a collider in the physics world. Changes to the collider's object are applied before the next query or
/// step.
class ColliderBody final : public btCollisionObject, TransformListener {
public:
    explicit ColliderBody(Collider& collider);
    ~ColliderBody() override;

    /// Applies all pending changes to colliders. Call this before a query or step of any world.
    static void ApplyAllChanges();

    static void MarkChangedBelow(const SceneObject& object);
    /// Returns the body of a collider; null while the collider is disabled.
    static ColliderBody* Of(const Collider& collider) { return collider.mBody.get(); }
    /// Returns all colliders that are attached to a `Rigidbody`.
    static const std::vector<ColliderBody*>& AllAttached();

    Collider& Owner() const { return mCollider; }
    int Layer() const { return mCollider.Object().Layer(); }
    /// The moving body that this collider is part of, or null. Other bodies collide with the moving body, not with its
    /// individual colliders.
    DynamicBody* Carrier() const { return mCarrier; }
    void SetCarrier(DynamicBody* carrier);
    Rigidbody* Attached() const { return mAttached; }
    /// Returns whether moving bodies collide with this collider. False for triggers, and for colliders that belong to a
    /// moving body or to a ragdoll.
    bool IsObstacle() const;
    /// Returns whether the collider is in an object pool: its object, or one of the object's ancestors, is on the layer
    /// "PoolItem".
    bool IsPooled() const;
    /// Returns the world that contains the collider; null while it has no shape.
    PhysicsWorld* World() const { return getBroadphaseHandle() ? mWorld : nullptr; }
    uint64_t Serial() const { return mCollider.mSerial; }
    uint64_t EnableCount() const { return mCollider.mEnableCount; }

    void MarkChanged();

    bool isInTriggerList = false;

private:
    void OnMoved() override { MarkChanged(); }
    void ApplyChanges();
    /// Moves the body to the collider's position. If the collider is infinitely large or too far away, logs an error
    /// and returns false.
    bool UpdateTransform(const Transform& transform);
    void LeaveWorld();
    /// Removes the collider from its moving body and from the world, so that nothing collides with it any more.
    void RemoveFromPhysics();
    /// Sets `mAttached`, and updates the list returned by `AllAttached`.
    void SetAttached(Rigidbody* body);

    Collider& mCollider;
    std::shared_ptr<const ColliderShape> mShape;
    /// The world to which the collider was last added. If `World` returns null, this world may have been destroyed.
    PhysicsWorld* mWorld = nullptr;
    DynamicBody* mCarrier = nullptr;
    /// The `Rigidbody` that the collider belongs to, or null. Only up to date after `ApplyChanges`. Unlike `mCarrier`,
    /// it can be disabled, kinematic or part of a ragdoll.
    Rigidbody* mAttached = nullptr;
    /// Index in the list of colliders with pending changes; -1 if this collider has none.
    int mChangedIndex = -1;
};

}  // namespace Quillory
