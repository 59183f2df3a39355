#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "engine/base/Ref.h"
#include "engine/math/Matrix4x4.h"

namespace Quillory {

class SceneObject;
class TransformFollower;

enum class Space { World, Self };

/// Where a scene object stands, and its place in the tree of objects. Values that are not finite are refused with an
/// error line.
class Transform final : public Tracked {
public:
    explicit Transform(SceneObject& object) : mObject(object) {}

    SceneObject& Object() const { return mObject; }

    Transform* Parent() const { return mParent; }
    /// The topmost parent, or this one.
    Transform& Root();
    /// Keeps the place in the world, or the local one. A descendant is refused.
    void SetParent(Transform* parent, bool keepWorld = true);
    const std::vector<Transform*>& Children() const { return mChildren; }
    size_t ChildCount() const { return mChildren.size(); }
    void ReserveChildren(size_t count) { mChildren.reserve(count); }
    /// A child with the whole text as its name, else a deeper one by its path "a/b".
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
    /// How long its axes are in the world, seen along its own. A slant from an unevenly scaled parent is lost.
    const Vector3& LossyScale() const { return World().scale; }
    void SetPosition(const Vector3& position);
    void SetRotation(const Quaternion& rotation);
    void SetPositionAndRotation(const Vector3& position, const Quaternion& rotation);

    Vector3 EulerAngles() const { return Rotation().EulerAngles(); }
    void SetEulerAngles(const Vector3& degrees) { SetRotation(Quaternion::Euler(degrees)); }
    Vector3 Forward() const { return Rotation() * Vector3::Forward(); }
    Vector3 Up() const { return Rotation() * Vector3::Up(); }
    Vector3 Right() const { return Rotation() * Vector3::Right(); }

    /// These two change nothing for a direction without length.
    void SetForward(const Vector3& direction);
    void LookAt(const Vector3& point, const Vector3& up = Vector3::Up());
    /// By Euler angles, in its own space unless told otherwise.
    void Rotate(const Vector3& degrees, Space space = Space::Self);
    void Translate(const Vector3& way, Space space = Space::Self);

    /// Another number once its place in the world has changed.
    uint32_t Revision() const {
        World();
        return mRevision;
    }

    Matrix4x4 LocalToWorldMatrix() const;
    /// An axis without length takes everything to 0.
    Matrix4x4 WorldToLocalMatrix() const;

    Vector3 TransformPoint(const Vector3& local) const;
    Vector3 InverseTransformPoint(const Vector3& world) const;
    /// With the scale, which the two for directions leave out.
    Vector3 TransformVector(const Vector3& local) const;
    Vector3 InverseTransformVector(const Vector3& world) const;
    Vector3 TransformDirection(const Vector3& local) const { return Rotation() * local; }
    Vector3 InverseTransformDirection(const Vector3& world) const { return Rotation().Inverse() * world; }

private:
    friend class SceneObject;
    friend class TransformFollower;

    struct Place {
        Vector3 position;
        Quaternion rotation;
        Vector3 scale = Vector3::One();
        /// Turned below an unevenly scaled parent: rotation and scale no longer tell it all, `mAxes` does.
        bool slanted = false;
    };

    const Place& World() const { return mWorldValid ? mWorld : Compute(); }
    const Place& Compute() const;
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
    mutable std::unique_ptr<Matrix4x4> mAxes;
    mutable uint32_t mRevision = 0;
    mutable bool mWorldValid = false;
    TransformFollower* mFollowers = nullptr;
};

}  // namespace Quillory
