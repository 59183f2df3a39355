#pragma once

#include <btBulletDynamicsCommon.h>

#include <span>

namespace Quillory {

class ColliderBody;
class Rigidbody;
class Transform;

/// Bullet's body for a `Rigidbody`. The component's position and velocities are copied to this body before each physics
/// step, and back to the component afterwards. The position of this body is the centre of mass, not the position of the
/// object.
class MovingBody : public btRigidBody {
public:
    explicit MovingBody(Rigidbody& owner) : btRigidBody(1, nullptr, nullptr), mOwner(owner) {}

    Rigidbody& Owner() const { return mOwner; }
    Transform& GetTransform() const;
    /// Position of the object relative to the centre of mass.
    btVector3 ObjectFromCentre() const { return -mCentre; }

    /// Copies the component's state to this body, and applies forces, drag and gravity for the whole step. If the
    /// caller applies gravity itself, it passes zero. `solids` are the colliders that determine the centre of mass.
    void LoadFromOwner(std::span<ColliderBody* const> solids, float step, const btVector3& gravity);
    /// Copies the result of the step to the component. If the result isn't finite or is too far away, stops the
    /// component where it is.
    void StoreToOwner();

private:
    /// Calculates the mass, the centre of mass and the inertia.
    void UpdateMass(std::span<ColliderBody* const> solids, const btTransform& objectPose);
    /// Sets the velocity of this body, including the effect of forces, gravity and drag in this step.
    void LoadVelocity(float step, const btVector3& gravity);
    /// Sets the angular velocity of this body, including the effect of forces, impulses and drag in this step.
    void LoadAngularVelocity(float step);

    Rigidbody& mOwner;
    /// Centre of mass in the local space of the object. Zero while the rotation is locked.
    btVector3 mCentre{0, 0, 0};
    /// Pose of this body when it was last loaded.
    btTransform mLoaded;
};

}  // namespace Quillory
