#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

class DynamicBody;

/// Lets the physics move its object; the solid colliders of the object and below are its shape. It never topples.
class Rigidbody final : public Component {
public:
    Rigidbody();
    ~Rigidbody() override;

    /// Queries see it at once.
    void SetPosition(const Vector3& position) { GetTransform().SetPosition(position); }
    Vector3 Position() const { return GetTransform().Position(); }
    void SetRotation(const Quaternion& rotation) { GetTransform().SetRotation(rotation); }
    const Vector3& Velocity() const { return mVelocity; }
    /// In metres a second. Without effect while kinematic.
    void SetVelocity(const Vector3& velocity);
    /// A kinematic body stands where it is put, and stops others.
    bool IsKinematic() const { return mKinematic; }
    void SetKinematic(bool kinematic);
    bool UseGravity() const { return mUseGravity; }
    void SetUseGravity(bool use) { mUseGravity = use; }
    float Mass() const { return mMass; }
    void SetMass(float mass);
    /// The part of the velocity that is lost in a second.
    float Drag() const { return mDrag; }
    void SetDrag(float drag);

    FIELDS(Rigidbody, mMass, mDrag, mKinematic, mUseGravity)

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class DynamicBody;

    /// While enabled and not kinematic.
    std::unique_ptr<DynamicBody> mBody;
    Vector3 mVelocity;
    float mMass = 1;
    float mDrag = 0;
    bool mKinematic = false;
    bool mUseGravity = true;
    bool mRuns = false;
};

}  // namespace Quillory
