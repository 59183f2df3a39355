#pragma once

#include <btBulletDynamicsCommon.h>

#include "engine/physics/Collider.h"
#include "engine/scene/TransformFollower.h"

namespace Quillory {

class DynamicBody;
class PhysicsWorld;

/// A collider's place in the physics world. It catches up with its object when the world is asked something.
class ColliderBody final : public btCollisionObject, TransformFollower {
public:
    explicit ColliderBody(Collider& collider);
    ~ColliderBody() override;

    /// To be called before the next query or step, of whatever world.
    static void CatchUpAll();

    static void CatchUpLaterBelow(const SceneObject& object);
    /// None while the collider is switched off.
    static ColliderBody* Of(const Collider& collider) { return collider.mBody.get(); }
    /// Those that belong to a `Rigidbody`.
    static const std::vector<ColliderBody*>& WithBodies();

    Collider& Owner() const { return mCollider; }
    int Layer() const { return mCollider.Object().Layer(); }
    /// The moving body that carries it, if any; that one stops things in its place.
    DynamicBody* Carrier() const { return mCarrier; }
    void SetCarrier(DynamicBody* carrier);
    Rigidbody* Attached() const { return mAttached; }
    /// Whether it stops moving bodies in its own right.
    bool Stands() const;
    /// Whether it is on or below an object that waits in a pool.
    bool Parked() const;
    /// None while it has no shape.
    PhysicsWorld* World() const { return getBroadphaseHandle() ? mWorld : nullptr; }
    uint64_t Age() const { return mCollider.mAge; }
    uint64_t Turn() const { return mCollider.mTurn; }

    void CatchUpLater();

    /// Whether its world lists it among the triggers.
    bool listed = false;

private:
    void OnMoved() override { CatchUpLater(); }
    void CatchUp();
    bool TakePlace(const Transform& place);
    void LeaveWorld();
    void Attach(Rigidbody* body);

    Collider& mCollider;
    std::shared_ptr<const ColliderShape> mShape;
    /// The one that it is entered in; it may be gone when there is no bounds handle.
    PhysicsWorld* mWorld = nullptr;
    DynamicBody* mCarrier = nullptr;
    /// Valid once it has caught up.
    Rigidbody* mAttached = nullptr;
    /// Its place in the list of those that have to catch up; -1 when it has.
    int mWaits = -1;
};

}  // namespace Quillory
