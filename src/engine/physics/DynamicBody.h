#pragma once

#include <btBulletDynamicsCommon.h>

#include "engine/math/Vector.h"

namespace Quillory {

class ColliderBody;
class PhysicsWorld;
class Rigidbody;
class Transform;

/// What the library moves for a `Rigidbody`: the solid colliders of its object and below, as one shape that never
/// turns. Place and velocity are the component's; they go in before a step and come back after it.
class DynamicBody final : public btRigidBody {
public:
    explicit DynamicBody(Rigidbody& owner);
    ~DynamicBody() override;

    Transform& Place() const;
    int Layer() const;

    void Take(ColliderBody& part) { mParts.push_back(&part); }
    /// To be called before the part's form goes.
    void Drop(ColliderBody& part);

    void BeginStep(float step, const Vector3& gravity);
    void EndStep();

private:
    bool checkCollideWithOverride(const btCollisionObject* other) const override;
    bool StoppedBy(const ColliderBody& collider) const;
    void ArrangeParts();
    /// The part of the step that the body can go without passing through something solid.
    btVector3 ClearWay(const btVector3& way) const;

    Rigidbody& mOwner;
    PhysicsWorld& mWorld;
    btCompoundShape mShape{false};
    std::vector<ColliderBody*> mParts;
    /// A form has gone since the last step, and another one may have its address.
    bool mLostPart = false;
    btVector3 mStart;
};

}  // namespace Quillory
