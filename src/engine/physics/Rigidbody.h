#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

class DynamicBody;

enum class ForceMode {
    /// Newtons, for the length of the next physics step.
    Force,
    /// Newton seconds, at once.
    Impulse,
};

/// Lets the physics move its object; the solid colliders of the object and below are its shape. Velocities and pushes
/// are along the axes of the world, and without effect while it is kinematic.
class Rigidbody final : public Component {
public:
    Rigidbody();
    ~Rigidbody() override;

    /// The nearest enabled one on this place's object or above.
    static Rigidbody* Above(const Transform& place);

    /// Queries see it at once.
    void SetPosition(const Vector3& position) { GetTransform().SetPosition(position); }
    Vector3 Position() const { return GetTransform().Position(); }
    void SetRotation(const Quaternion& rotation) { GetTransform().SetRotation(rotation); }
    /// Of the centre of mass, in metres a second.
    const Vector3& Velocity() const { return mVelocity; }
    void SetVelocity(const Vector3& velocity);
    /// In radians a second; zero while the rotation is locked.
    const Vector3& AngularVelocity() const { return mAngularVelocity; }
    void SetAngularVelocity(const Vector3& velocity);

    void AddForce(const Vector3& push, ForceMode mode = ForceMode::Force);
    /// Also turns the body, from the next step on.
    void AddForceAtPosition(const Vector3& push, const Vector3& position, ForceMode mode = ForceMode::Force);

    /// A kinematic body stands where it is put, and stops others.
    bool IsKinematic() const { return mKinematic; }
    void SetKinematic(bool kinematic);
    /// On at first: it neither topples nor rolls.
    void SetLockRotation(bool lock);
    bool UseGravity() const { return mUseGravity; }
    void SetUseGravity(bool use) { mUseGravity = use; }
    float Mass() const { return mMass; }
    void SetMass(float mass);
    /// The part of the velocity that is lost in a second.
    float Drag() const { return mDrag; }
    void SetAngularDrag(float drag);

    /// A jointed body is moved by its ragdoll, and stops nothing.
    bool IsJointed() const { return mJointed; }
    void SetJointed(bool jointed);

    FIELDS(Rigidbody, mMass, mDrag, mAngularDrag, mKinematic, mUseGravity, mLockRotation)

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class MovingBody;

    /// The sums since the last step.
    struct Pushes {
        Vector3 all, atPoints;
        /// About the object's place.
        Vector3 moment;
    };

    bool Takes(const Vector3& value, const char* what) const;
    void RenewBody();

    /// While it moves freely.
    std::unique_ptr<DynamicBody> mBody;
    Vector3 mVelocity, mAngularVelocity;
    Pushes mForces, mImpulses;
    float mMass = 1;
    float mDrag = 0;
    float mAngularDrag = 0.05f;
    bool mKinematic = false;
    bool mUseGravity = true;
    bool mLockRotation = true;
    bool mJointed = false;
    bool mRuns = false;
};

}  // namespace Quillory
