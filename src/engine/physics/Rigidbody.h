#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

class DynamicBody;

enum class ForceMode {
    /// A force in newtons. It acts during the next physics step.
    Force,
    /// An impulse in newton seconds. It changes the velocity immediately.
    Impulse,
};

/// Moves its object according to forces, gravity and collisions. The body's shape consists of the solid colliders on
/// the object and its descendants. Velocities and forces are in world space, and have no effect while the body is
/// kinematic.
class Rigidbody final : public Component {
public:
    Rigidbody();
    ~Rigidbody() override;

    /// Returns the nearest enabled body on this object or its ancestors; null if there is none.
    static Rigidbody* FindInParents(const Transform& transform);

    /// Moves the body. Queries see the change immediately.
    void SetPosition(const Vector3& position) { GetTransform().SetPosition(position); }
    Vector3 Position() const { return GetTransform().Position(); }
    void SetRotation(const Quaternion& rotation) { GetTransform().SetRotation(rotation); }
    /// Velocity of the centre of mass, in metres per second.
    const Vector3& Velocity() const { return mVelocity; }
    void SetVelocity(const Vector3& velocity);
    /// Angular velocity, in radians per second. Zero while the rotation is locked.
    const Vector3& AngularVelocity() const { return mAngularVelocity; }
    void SetAngularVelocity(const Vector3& velocity);

    void AddForce(const Vector3& force, ForceMode mode = ForceMode::Force);
    /// Applies a force at a point in world space. Unless the rotation is locked, this also rotates the body, starting
    /// with the next physics step.
    void AddForceAtPosition(const Vector3& force, const Vector3& position, ForceMode mode = ForceMode::Force);

    /// Forces and collisions don't move a kinematic body, but it still stops other bodies.
    bool IsKinematic() const { return mKinematic; }
    void SetKinematic(bool kinematic);
    /// Keeps the body from toppling and rolling. On by default.
    void SetLockRotation(bool lock);
    bool UseGravity() const { return mUseGravity; }
    void SetUseGravity(bool use) { mUseGravity = use; }
    float Mass() const { return mMass; }
    void SetMass(float mass);
    /// Fraction of the velocity that the body loses per second.
    float Drag() const { return mDrag; }
    void SetAngularDrag(float drag);

    /// Returns whether the body belongs to a ragdoll. The ragdoll then moves it, and other bodies pass through it.
    bool IsJointed() const { return mJointed; }
    void SetJointed(bool jointed);

    FIELDS(Rigidbody, mMass, mDrag, mAngularDrag, mKinematic, mUseGravity, mLockRotation)

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class MovingBody;

    /// Sums of all forces or impulses applied since the last step.
    struct ForceSums {
        /// All forces. Not used for impulses, which change `mVelocity` immediately.
        Vector3 all;
        /// Only the forces or impulses that were applied at a point (see `AddForceAtPosition`).
        Vector3 atPoints;
        /// Torque of `atPoints` about the position of the object.
        Vector3 torque;
    };

    bool AcceptsChange(const Vector3& value, const char* what) const;
    /// Destroys `mBody`, and creates a new one if the current state requires it.
    void UpdateBody();

    /// Bullet's body, which simulates the movement. Null while this component is disabled or kinematic, or belongs to a
    /// ragdoll.
    std::unique_ptr<DynamicBody> mBody;
    Vector3 mVelocity, mAngularVelocity;
    ForceSums mForces, mImpulses;
    float mMass = 1;
    float mDrag = 0;
    float mAngularDrag = 0.05f;
    bool mKinematic = false;
    bool mUseGravity = true;
    bool mLockRotation = true;
    bool mJointed = false;
    bool mIsEnabled = false;
};

}  // namespace Quillory
