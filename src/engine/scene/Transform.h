#pragma once

#include "engine/base/Ref.h"
#include "engine/math/Quaternion.h"

namespace Quillory {

class SceneObject;
class TransformFollower;

/// Where a scene object stands, and its place in the tree of objects. Values that are not finite are refused with an
/// error line.
class Transform final : public Tracked {
public:
    explicit Transform(SceneObject& object) : mObject(object) {}

    SceneObject& Object() const { return mObject; }

    Transform* Parent() const { return mParent; }
    /// Keeps the place in the world, or the local one. A descendant is refused.
    void SetParent(Transform* parent, bool keepWorld = true);
    const std::vector<Transform*>& Children() const { return mChildren; }
    size_t ChildCount() const { return mChildren.size(); }
    /// A child by name, or a deeper one by its path "a/b".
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

    const Vector3& Position() const { return World().position; }
    const Quaternion& Rotation() const { return World().rotation; }
    /// The product of the scales up to the root.
    const Vector3& LossyScale() const { return World().scale; }
    void SetPosition(const Vector3& position);
    void SetRotation(const Quaternion& rotation);
    void SetPositionAndRotation(const Vector3& position, const Quaternion& rotation);

    Vector3 EulerAngles() const { return Rotation().EulerAngles(); }
    void SetEulerAngles(const Vector3& degrees) { SetRotation(Quaternion::Euler(degrees)); }
    Vector3 Forward() const { return Rotation() * Vector3::Forward(); }
    Vector3 Up() const { return Rotation() * Vector3::Up(); }
    Vector3 Right() const { return Rotation() * Vector3::Right(); }

    Vector3 TransformPoint(const Vector3& local) const;
    Vector3 InverseTransformPoint(const Vector3& world) const;
    Vector3 TransformDirection(const Vector3& local) const { return Rotation() * local; }
    Vector3 InverseTransformDirection(const Vector3& world) const { return Rotation().Inverse() * world; }

private:
    friend class SceneObject;
    friend class TransformFollower;

    struct Place {
        Vector3 position;
        Quaternion rotation;
        Vector3 scale = Vector3::One();
    };

    const Place& World() const;
    void Changed();
    void TellFollowers();
    void Detach();

    SceneObject& mObject;
    Transform* mParent = nullptr;
    std::vector<Transform*> mChildren;
    Vector3 mLocalPosition;
    Quaternion mLocalRotation;
    Vector3 mLocalScale = Vector3::One();
    mutable Place mWorld;
    mutable bool mWorldValid = false;
    TransformFollower* mFollowers = nullptr;
};

}  // namespace Quillory
