#pragma once

#include "engine/render/Mesh.h"

namespace Quillory {

struct ColliderShape;
class Rigidbody;

/// A solid or a trigger that queries find, on its object's layer.
class Collider : public Component {
public:
    ~Collider() override;

    bool IsTrigger() const { return mTrigger; }
    void SetTrigger(bool trigger);

    /// Two colliders rub with the mean of theirs.
    float Friction() const { return mFriction; }
    void SetFriction(float friction) { mFriction = friction; }
    /// The part of its speed with which a body comes back, 0 to 1. Of two the larger counts.
    float Bounce() const { return mBounce; }
    void SetBounce(float bounce) { mBounce = bounce; }

    /// The nearest enabled body on its object or above.
    Rigidbody* AttachedRigidbody() const;
    /// In the world, also while it is switched off.
    Bounds GetBounds() const;
    /// Its outside in the world: three corners a triangle, clockwise. Round shapes come out coarse.
    std::vector<Vector3> Surface() const;

    FIELDS(Collider, mTrigger, mFriction, mBounce)
    void OnFieldsWritten() override { Reshape(); }

protected:
    Collider();

    void OnEnable() override;
    void OnDisable() override;
    /// The measures changed: the shape is made anew before the next query.
    void Reshape();

private:
    friend class ColliderBody;

    /// Kept until the measures or the scale change, also while it is switched off.
    const std::shared_ptr<const ColliderShape>& Shape() const;
    /// In the object's scale; none when the measures enclose nothing.
    virtual std::shared_ptr<const ColliderShape> MakeShape(const Vector3& scale) const = 0;

    bool mTrigger = false;
    float mFriction = 0.6f;
    float mBounce = 0;
    /// Counts all colliders in order of creation.
    const uint64_t mAge;
    /// How often it was switched on.
    uint64_t mTurn = 0;
    mutable std::shared_ptr<const ColliderShape> mShape;
    /// For which the shape was made; none when it is out of date.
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

/// Takes the largest of the object's scales.
class SphereCollider final : public Collider {
public:
    void SetSphere(const Vector3& center, float radius);

    FIELDS_AND_BASE(SphereCollider, Collider, mCenter, mRadius)

private:
    std::shared_ptr<const ColliderShape> MakeShape(const Vector3& scale) const override;

    Vector3 mCenter;
    float mRadius = 0.5f;
};

/// A height up to twice the radius makes a sphere.
class CapsuleCollider final : public Collider {
public:
    const Vector3& Center() const { return mCenter; }
    float Radius() const { return mRadius; }
    /// From end to end.
    float Height() const { return mHeight; }
    void SetCenter(const Vector3& center);
    void SetRadius(float radius);
    void SetHeight(float height);
    /// The object's axis along which it lies: 0 for x, 1 for y, 2 for z.
    void SetAxis(int axis);

    FIELDS_AND_BASE(CapsuleCollider, Collider, mCenter, mRadius, mHeight, mAxis)

private:
    std::shared_ptr<const ColliderShape> MakeShape(const Vector3& scale) const override;

    Vector3 mCenter;
    float mRadius = 0.5f;
    float mHeight = 2;
    int mAxis = 1;
};

/// Triangles, clockwise seen from the side that stops things. Moving bodies are not stopped by another body's mesh.
class MeshCollider final : public Collider {
public:
    const AssetRef<Mesh>& SharedMesh() const { return mMesh; }
    /// A later change of the mesh counts once it is set again.
    void SetSharedMesh(AssetRef<Mesh> mesh);
    /// Triangles of its own, in place of a mesh: three indices each.
    void SetMesh(std::vector<Vector3> vertices, std::vector<uint32_t> triangles);

    FIELDS_AND_BASE(MeshCollider, Collider, mMesh, mVertices, mTriangles)

private:
    std::shared_ptr<const ColliderShape> MakeShape(const Vector3& scale) const override;

    AssetRef<Mesh> mMesh;
    std::vector<Vector3> mVertices;
    std::vector<uint32_t> mTriangles;
};

}  // namespace Quillory
