#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

struct ColliderShape;

/// A solid or a trigger that queries find, on its object's layer.
class Collider : public Component {
public:
    ~Collider() override;

    bool IsTrigger() const { return mTrigger; }
    void SetTrigger(bool trigger) { mTrigger = trigger; }

    FIELDS(Collider, mTrigger)

protected:
    Collider();

    void OnEnable() override;
    void OnDisable() override;
    /// The measures changed: the shape is made anew before the next query.
    void Reshape();

private:
    friend class ColliderBody;
    friend class DynamicBody;
    friend class PhysicsScene;

    void CatchUpLater();
    /// In the object's scale; none when the measures enclose nothing.
    virtual std::unique_ptr<ColliderShape> MakeShape(const Vector3& scale) const = 0;

    bool mTrigger = false;
    std::unique_ptr<class ColliderBody> mBody;
};

class BoxCollider final : public Collider {
public:
    const Vector3& Center() const { return mCenter; }
    const Vector3& Size() const { return mSize; }
    void SetBox(const Vector3& center, const Vector3& size);

    FIELDS_AND_BASE(BoxCollider, Collider, mCenter, mSize)

private:
    std::unique_ptr<ColliderShape> MakeShape(const Vector3& scale) const override;

    Vector3 mCenter;
    Vector3 mSize = Vector3::One();
};

/// Takes the largest of the object's scales.
class SphereCollider final : public Collider {
public:
    const Vector3& Center() const { return mCenter; }
    float Radius() const { return mRadius; }
    void SetSphere(const Vector3& center, float radius);

    FIELDS_AND_BASE(SphereCollider, Collider, mCenter, mRadius)

private:
    std::unique_ptr<ColliderShape> MakeShape(const Vector3& scale) const override;

    Vector3 mCenter;
    float mRadius = 0.5f;
};

/// Stands upright. A height up to twice the radius makes a sphere.
class CapsuleCollider final : public Collider {
public:
    const Vector3& Center() const { return mCenter; }
    float Radius() const { return mRadius; }
    /// From end to end.
    float Height() const { return mHeight; }
    void SetCenter(const Vector3& center);
    void SetRadius(float radius);
    void SetHeight(float height);

    FIELDS_AND_BASE(CapsuleCollider, Collider, mCenter, mRadius, mHeight)

private:
    std::unique_ptr<ColliderShape> MakeShape(const Vector3& scale) const override;

    Vector3 mCenter;
    float mRadius = 0.5f;
    float mHeight = 2;
};

/// Triangles, clockwise seen from the side that stops things. Moving bodies are not stopped by another body's mesh.
class MeshCollider final : public Collider {
public:
    /// Three indices a triangle.
    void SetMesh(std::vector<Vector3> vertices, std::vector<uint32_t> triangles);

    FIELDS_AND_BASE(MeshCollider, Collider, mVertices, mTriangles)

private:
    std::unique_ptr<ColliderShape> MakeShape(const Vector3& scale) const override;

    std::vector<Vector3> mVertices;
    std::vector<uint32_t> mTriangles;
};

}  // namespace Quillory
