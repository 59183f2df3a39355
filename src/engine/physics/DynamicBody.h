#pragma once

#include <vector>

#include "engine/physics/MovingBody.h"

namespace Quillory {

class PhysicsWorld;

/// A body that moves freely in the library's world: the solid colliders of its object and below, as one shape.
class DynamicBody final : public MovingBody {
public:
    explicit DynamicBody(Rigidbody& owner);
    ~DynamicBody() override;

    /// The collider behind one side of a contact; none when it has gone since.
    static const ColliderBody* PartOf(const btCollisionObject& object, int index);

    int Layer() const;

    void Take(ColliderBody& part) { mParts.push_back(&part); }
    /// To be called before the part's form goes.
    void Drop(ColliderBody& part);

    void BeginStep(float step, const btVector3& gravity);
    void EndStep();

private:
    bool checkCollideWithOverride(const btCollisionObject* other) const override;
    bool StoppedBy(const ColliderBody& collider) const;
    void ArrangeParts();
    /// The part of the step that the body can go without passing through something solid.
    btVector3 ClearWay(const btVector3& way) const;

    PhysicsWorld& mWorld;
    btCompoundShape mShape{false};
    std::vector<ColliderBody*> mParts;
    /// Those of this step that stop it, in the order of the shape.
    std::vector<ColliderBody*> mSolids;
    /// A form has gone since the last step, and another one may have its address.
    bool mLostPart = false;
    btVector3 mStart;
};

}  // namespace Quillory
