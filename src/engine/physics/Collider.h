#pragma once

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace Quillory {

class ColliderShape;

/// A solid or a trigger that queries find, on its object's layer.
class Collider : public Component {
public:
    ~Collider() override;

    bool IsTrigger() const { return mTrigger; }
    void SetTrigger(bool trigger);

protected:
    Collider();

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    /// The measures changed: the shape is made anew before the next query.
    void Reshape();
    virtual std::unique_ptr<ColliderShape> MakeShape() const = 0;

private:
    friend class PhysicsWorld;

    bool mTrigger = false;
    std::unique_ptr<class ColliderBody> mBody;
};

class BoxCollider final : public Collider {
public:
    const Vector3& Center() const { return mCenter; }
    const Vector3& Size() const { return mSize; }
    void SetBox(const Vector3& center, const Vector3& size);

private:
    std::unique_ptr<ColliderShape> MakeShape() const override;

    Vector3 mCenter;
    Vector3 mSize = Vector3::One();
};

class SphereCollider final : public Collider {
public:
    const Vector3& Center() const { return mCenter; }
    float Radius() const { return mRadius; }
    void SetSphere(const Vector3& center, float radius);

private:
    std::unique_ptr<ColliderShape> MakeShape() const override;

    Vector3 mCenter;
    float mRadius = 0.5f;
};

/// Stands upright. A height up to twice the radius makes a sphere.
class CapsuleCollider final : public Collider {
public:
    const Vector3& Center() const { return mCenter; }
    float Radius() const { return mRadius; }
    float Height() const { return mHeight; }
    void SetCenter(const Vector3& center);
    void SetRadius(float radius);
    /// From end to end.
    void SetHeight(float height);

private:
    std::unique_ptr<ColliderShape> MakeShape() const override;

    Vector3 mCenter;
    float mRadius = 0.5f;
    float mHeight = 2;
};

/// Triangles, clockwise seen from the side that is solid.
class MeshCollider final : public Collider {
public:
    void SetMesh(std::vector<Vector3> vertices, std::vector<uint32_t> triangles);

private:
    std::unique_ptr<ColliderShape> MakeShape() const override;

    std::vector<Vector3> mVertices;
    std::vector<uint32_t> mTriangles;
};

}  // namespace Quillory
