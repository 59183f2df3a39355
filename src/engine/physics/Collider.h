#pragma once

#include "engine/render/Mesh.h"

namespace Quillory {

struct ColliderShape;
class Rigidbody;

/// Base class of all colliders. A collider is either solid or a trigger. Queries filter colliders by the layer of their
/// object.
class Collider : public Component {
public:
    ~Collider() override;

    bool IsTrigger() const { return mTrigger; }
    void SetTrigger(bool trigger);

    /// Coefficient of friction. Two touching colliders use the mean of their values.
    float Friction() const { return mFriction; }
    void SetFriction(float friction) { mFriction = friction; }
    /// Coefficient of restitution, from 0 (no bounce) to 1. Two touching colliders use the larger value.
    float Bounce() const { return mBounce; }
    void SetBounce(float bounce) { mBounce = bounce; }

    /// Returns the nearest enabled `Rigidbody` on this object or its ancestors; null if there is none.
    Rigidbody* AttachedRigidbody() const;
    /// Returns the bounds in world space, even while the collider is disabled.
    Bounds GetBounds() const;
    /// Returns the surface as triangles in world space: three corners each, clockwise. Spheres and capsules are
    /// approximated coarsely.
    std::vector<Vector3> Surface() const;

    FIELDS(Collider, mTrigger, mFriction, mBounce)
    void OnFieldsWritten() override { Reshape(); }

protected:
    Collider();

    void OnEnable() override;
    void OnDisable() override;
    /// Call this when the dimensions have changed. The shape is rebuilt before the next query.
    void Reshape();

private:
    friend class ColliderBody;

    /// Returns the cached shape. Only rebuilds it if the dimensions or the object's scale have changed.
    const std::shared_ptr<const ColliderShape>& Shape() const;
    /// Creates the shape for an object of the given scale. Null if the collider's mesh is empty or invalid.
    virtual std::shared_ptr<const ColliderShape> MakeShape(const Vector3& scale) const = 0;

    bool mTrigger = false;
    float mFriction = 0.6f;
    float mBounce = 0;
    /// Serial number. Colliders that were created later have higher numbers.
    const uint64_t mSerial;
    /// Number of times the collider has been enabled.
    uint64_t mEnableCount = 0;
    mutable std::shared_ptr<const ColliderShape> mShape;
    /// The scale for which `mShape` was created. Not set if the shape is out of date.
    mutable std::optional<Vector3> mShapeScale;
    std::unique_ptr<class ColliderBody> mBody;
};

class BoxCollider final : public Collider {
public:
    const Vector3& Center() const { return mCenter; }
    const Vector3& Size() const { return mSize; }
    void SetBox(const Vector3& center, const Vector3& size);

    FIELDS_AND_BASE(BoxCollider, Collider, mCenter, mSize)

private:
    std::shared_ptr<const ColliderShape> MakeShape(const Vector3& scale) const override;

    Vector3 mCenter;
    Vector3 mSize = Vector3::One();
};

/// A sphere. Its radius is multiplied by the largest component of the object's scale.
class SphereCollider final : public Collider {
public:
    void SetSphere(const Vector3& center, float radius);

    FIELDS_AND_BASE(SphereCollider, Collider, mCenter, mRadius)

private:
    std::shared_ptr<const ColliderShape> MakeShape(const Vector3& scale) const override;

    Vector3 mCenter;
    float mRadius = 0.5f;
};

/// A capsule, or a sphere if the height is at most twice the radius.
class CapsuleCollider final : public Collider {
public:
    const Vector3& Center() const { return mCenter; }
    float Radius() const { return mRadius; }
    /// Total height, including the round ends.
    float Height() const { return mHeight; }
    void SetCenter(const Vector3& center);
    void SetRadius(float radius);
    void SetHeight(float height);
    /// Sets the local axis along which the capsule lies: 0 for x, 1 for y, 2 for z.
    void SetAxis(int axis);

    FIELDS_AND_BASE(CapsuleCollider, Collider, mCenter, mRadius, mHeight, mAxis)

private:
    std::shared_ptr<const ColliderShape> MakeShape(const Vector3& scale) const override;

    Vector3 mCenter;
    float mRadius = 0.5f;
    float mHeight = 2;
    int mAxis = 1;
};

/// A triangle mesh. Its triangles are one-sided: they only stop objects that come from the side on which their corners
/// appear clockwise. The mesh of a moving body doesn't stop other bodies.
class MeshCollider final : public Collider {
public:
    const AssetRef<Mesh>& SharedMesh() const { return mMesh; }
    /// Sets the collider's mesh. If the mesh is changed later, call this again to apply the change.
    void SetSharedMesh(AssetRef<Mesh> mesh);
    /// Replaces the mesh asset with custom triangles. `triangles` contains three vertex indices per triangle.
    void SetMesh(std::vector<Vector3> vertices, std::vector<uint32_t> triangles);

    FIELDS_AND_BASE(MeshCollider, Collider, mMesh, mVertices, mTriangles)

private:
    std::shared_ptr<const ColliderShape> MakeShape(const Vector3& scale) const override;

    AssetRef<Mesh> mMesh;
    std::vector<Vector3> mVertices;
    std::vector<uint32_t> mTriangles;
};

}  // namespace Quillory
