#pragma once

#include <btBulletDynamicsCommon.h>

#include <span>

namespace Quillory {

class ColliderBody;
class Rigidbody;
class Transform;

/// What the library moves for a `Rigidbody`. Place and velocities are the component's; they go in before a step and
/// come back after it. The library's own place is that of the centre of mass.
class MovingBody : public btRigidBody {
public:
    explicit MovingBody(Rigidbody& owner) : btRigidBody(1, nullptr, nullptr), mOwner(owner) {}

    Rigidbody& Owner() const { return mOwner; }
    Transform& Place() const;
    /// Where the object is, in the axes of the centre of mass.
    btVector3 Origin() const { return -mCentre; }

    /// Also takes the pushes and the drag of the whole step, and gravity unless the caller keeps it for itself.
    void Load(std::span<ColliderBody* const> solids, float step, const btVector3& gravity);
    void Store();

private:
    void Weigh(std::span<ColliderBody* const> solids, const btTransform& place);

    Rigidbody& mOwner;
    /// Of the mass, in the object's axes.
    btVector3 mCentre{0, 0, 0};
    btTransform mLoaded;
};

}  // namespace Quillory
