#pragma once

#include "engine/math/Quaternion.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// Lets the physics move its object; the colliders of the object and below are its shape. It never topples.
class Rigidbody final : public Component {
public:
    Rigidbody();
    ~Rigidbody() override;

    /// Queries see it at once.
    void SetPosition(const Vector3& position);
    Vector3 Position() const;
    void SetRotation(const Quaternion& rotation);
    Vector3 Velocity() const;
    /// Without effect while kinematic.
    void SetVelocity(const Vector3& velocity);
    bool IsKinematic() const { return mKinematic; }
    void SetKinematic(bool kinematic);
    bool UseGravity() const { return mUseGravity; }
    void SetUseGravity(bool use);
    float Mass() const { return mMass; }
    void SetMass(float mass);
    float Drag() const { return mDrag; }
    void SetDrag(float drag);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class PhysicsWorld;

    std::unique_ptr<class DynamicBody> mBody;
    Vector3 mVelocity;
    float mMass = 1;
    float mDrag = 0;
    bool mKinematic = false;
    bool mUseGravity = true;
};

}  // namespace Quillory
