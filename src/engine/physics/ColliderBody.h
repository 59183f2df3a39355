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

    Collider& Owner() const { return mCollider; }
    int Layer() const { return mCollider.Object().Layer(); }
    /// The moving body that carries it, if any; that one stops things in its place.
    DynamicBody* Carrier() const { return mCarrier; }
    void SetCarrier(DynamicBody* carrier);

    void Reshape();
    void CatchUpLater();

private:
    void OnMoved() override { CatchUpLater(); }
    void CatchUp();
    bool TakePlace(const Transform& place);
    void LeaveWorld();

    Collider& mCollider;
    std::unique_ptr<ColliderShape> mShape;
    Vector3 mScale;
    /// The one that it is entered in; it may be gone when there is no bounds handle.
    PhysicsWorld* mWorld = nullptr;
    DynamicBody* mCarrier = nullptr;
    bool mReshape = true;
    /// Its place in the list of those that have to catch up; -1 when it has.
    int mWaits = -1;
};

}  // namespace Quillory
