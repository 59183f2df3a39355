#pragma once

#include <vector>

#include "engine/physics/MovingBody.h"

namespace Quillory {

class PhysicsWorld;

/// A body that moves freely in Bullet's world. Its shape combines the solid colliders on its object and below.
class DynamicBody final : public MovingBody {
public:
    explicit DynamicBody(Rigidbody& owner);
    ~DynamicBody() override;

    /// Returns the collider that belongs to one side of a contact. `index` is the index of the child shape. Null if the
    /// collider has been removed in the meantime.
    static const ColliderBody* PartOf(const btCollisionObject& object, int index);

    int Layer() const;

    void AddPart(ColliderBody& part) { mParts.push_back(&part); }
    /// Call this before the shape of the part is destroyed.
    void RemovePart(ColliderBody& part);

    void BeginStep(float step, const btVector3& gravity);
    void EndStep();

private:
    bool checkCollideWithOverride(const btCollisionObject* other) const override;
    bool StoppedBy(const ColliderBody& collider) const;
    void ArrangeParts();
    /// Shortens a movement so that the body doesn't pass through anything solid.
    btVector3 ShortenToObstacle(const btVector3& way) const;

    PhysicsWorld& mWorld;
    btCompoundShape mShape{false};
    std::vector<ColliderBody*> mParts;
    /// The solid parts during this step, in the order of their child shapes.
    std::vector<ColliderBody*> mSolids;
    /// Whether a part was removed since the last step. A new shape may have the same address, so addresses can't show
    /// whether the parts are still the same.
    bool mLostPart = false;
    btVector3 mStart;
};

}  // namespace Quillory
