#pragma once

#include <vector>

#include "engine/physics/MovingBody.h"

namespace Quillory {

class PhysicsWorld;

/// A body that moves freely in Bullet's world. Its shape combines the solid colliders on the `Rigidbody`'s object and
/// on the object's descendants.
class DynamicBody final : public MovingBody {
public:
    explicit DynamicBody(Rigidbody& owner);
    ~DynamicBody() override;

    /// Returns the collider that a child shape of `object` belongs to. `index` is the index of the child shape. Null if
    /// the collider has been removed since the contact was found.
    static const ColliderBody* PartOf(const btCollisionObject& object, int index);

    int Layer() const;

    void AddPart(ColliderBody& part) { mParts.push_back(&part); }
    /// Call this before the collider's shape is destroyed.
    void RemovePart(ColliderBody& part);

    /// Called before Bullet simulates a step. Copies the state of the `Rigidbody` and its colliders to this body.
    void BeginStep(float step, const btVector3& gravity);
    /// Called after Bullet has simulated the step. Copies the new state back to the `Rigidbody`.
    void EndStep();

private:
    bool checkCollideWithOverride(const btCollisionObject* other) const override;
    bool IsStoppedBy(const ColliderBody& collider) const;
    /// Makes the child shapes of `mShape` match `mSolids`.
    void UpdateChildShapes();
    /// Shortens a movement, which must not be zero, so that the body doesn't pass through anything solid.
    btVector3 ShortenToObstacle(const btVector3& movement) const;

    PhysicsWorld& mWorld;
    btCompoundShape mShape{false};
    std::vector<ColliderBody*> mParts;
    /// The solid colliders of the body in the current physics step, in the same order as the child shapes of `mShape`.
    std::vector<ColliderBody*> mSolids;
    /// Whether a collider was removed since the last step. Comparing the addresses of the shapes isn't enough, because
    /// a new shape may reuse the address of a removed one.
    bool mPartWasRemoved = false;
    /// Position at the start of the physics step.
    btVector3 mStart;
};

}  // namespace Quillory
