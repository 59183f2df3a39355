#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "engine/base/Ref.h"
#include "engine/math/Matrix4x4.h"

namespace Quillory {

class SceneObject;
class TransformListener;

enum class Space { World, Self };

/// Position, rotation and scale of a scene object, and its place in the object tree. Infinite and NaN values are
/// rejected with an error in the log.
class Transform final : public Tracked {
public:
    explicit Transform(SceneObject& object) : mObject(object) {}

    SceneObject& Object() const { return mObject; }

    Transform* Parent() const { return mParent; }
    /// The topmost ancestor, or this transform if it has no parent.
    Transform& Root();
    /// Changes the parent of the object. The new parent must not be a descendant of the object; null makes the object a
    /// root. If `keepWorld` is true, the object keeps its position, rotation and scale in world space. Otherwise, it
    /// keeps the local values.
    void SetParent(Transform* parent, bool keepWorld = true);
    const std::vector<Transform*>& Children() const { return mChildren; }
    size_t ChildCount() const { return mChildren.size(); }
    void ReserveChildren(size_t count) { mChildren.reserve(count); }
    /// Returns the child with this name or, if there is none, the descendant with this path, such as "a/b".
    Transform* Find(std::string_view path) const;
    bool IsChildOf(const Transform& other) const;
    size_t SiblingIndex() const;
    void SetSiblingIndex(size_t index);

    const Vector3& LocalPosition() const { return mLocalPosition; }
    const Quaternion& LocalRotation() const { return mLocalRotation; }
    const Vector3& LocalScale() const { return mLocalScale; }
    void SetLocalPosition(const Vector3& position);
    void SetLocalRotation(const Quaternion& rotation);
    void SetLocalScale(const Vector3& scale);
    void SetLocalPose(const Vector3& position, const Quaternion& rotation, const Vector3& scale);
    Vector3 LocalEulerAngles() const { return mLocalRotation.EulerAngles(); }
    void SetLocalEulerAngles(const Vector3& degrees) { SetLocalRotation(Quaternion::Euler(degrees)); }

    const Vector3& Position() const { return World().position; }
    const Quaternion& Rotation() const { return World().rotation; }
    /// The scale in world space, along the object's own axes. If a parent is scaled non-uniformly, the object may also
    /// be sheared, which this value can't express.
    const Vector3& LossyScale() const { return World().scale; }
    void SetPosition(const Vector3& position);
    void SetRotation(const Quaternion& rotation);
    void SetPositionAndRotation(const Vector3& position, const Quaternion& rotation);

    Vector3 EulerAngles() const { return Rotation().EulerAngles(); }
    void SetEulerAngles(const Vector3& degrees) { SetRotation(Quaternion::Euler(degrees)); }
    Vector3 Forward() const { return Rotation() * Vector3::Forward(); }
    Vector3 Up() const { return Rotation() * Vector3::Up(); }
    Vector3 Right() const { return Rotation() * Vector3::Right(); }

    /// `SetForward` and `LookAt` do nothing if the direction is zero.
    void SetForward(const Vector3& direction);
    void LookAt(const Vector3& point, const Vector3& up = Vector3::Up());
    /// Rotates by Euler angles in degrees.
    void Rotate(const Vector3& degrees, Space space = Space::Self);
    void Translate(const Vector3& movement, Space space = Space::Self);

    /// Returns a number that changes whenever the position, rotation or scale in world space changes.
    uint32_t Revision() const {
        World();
        return mRevision;
    }

    Matrix4x4 LocalToWorldMatrix() const;
    /// If the scale along an axis is 0, the matrix sets that local coordinate to 0.
    Matrix4x4 WorldToLocalMatrix() const;

    Vector3 TransformPoint(const Vector3& local) const;
    Vector3 InverseTransformPoint(const Vector3& world) const;
    /// Converts a vector from local space to world space. Unlike `TransformDirection`, applies the scale.
    Vector3 TransformVector(const Vector3& local) const;
    Vector3 InverseTransformVector(const Vector3& world) const;
    Vector3 TransformDirection(const Vector3& local) const { return Rotation() * local; }
    Vector3 InverseTransformDirection(const Vector3& world) const { return Rotation().Inverse() * world; }

private:
    friend class SceneObject;
    friend class TransformListener;

    struct WorldPose {
        Vector3 position;
        Quaternion rotation;
        Vector3 scale = Vector3::One();
        /// Whether the object is sheared because it is rotated and has a non-uniformly scaled parent. Only `mAxes`
        /// describes the shear exactly.
        bool sheared = false;
    };

    const WorldPose& World() const { return mWorldValid ? mWorld : Compute(); }
    const WorldPose& Compute() const;
    void Changed();
    void NotifyListeners();
    void Detach();

    SceneObject& mObject;
    Transform* mParent = nullptr;
    std::vector<Transform*> mChildren;
    Vector3 mLocalPosition;
    Quaternion mLocalRotation;
    Vector3 mLocalScale = Vector3::One();
    mutable WorldPose mWorld;
    mutable std::unique_ptr<Matrix4x4> mAxes;
    mutable uint32_t mRevision = 0;
    mutable bool mWorldValid = false;
    TransformListener* mListeners = nullptr;
};

}  // namespace Quillory
