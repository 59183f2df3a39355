#pragma once

#include <BulletCollision/CollisionShapes/btTriangleInfoMap.h>
#include <btBulletCollisionCommon.h>

#include <cmath>
#include <memory>
#include <vector>

#include "engine/math/Quaternion.h"

namespace Quillory {

inline btVector3 ToBullet(const Vector3& v) {
    return {v.x, v.y, v.z};
}

inline btQuaternion ToBullet(const Quaternion& q) {
    return {q.x, q.y, q.z, q.w};
}

inline Vector3 FromBullet(const btVector3& v) {
    return {v.x(), v.y(), v.z()};
}

inline Quaternion FromBullet(const btQuaternion& q) {
    return {q.x(), q.y(), q.z(), q.w()};
}

/// Returns whether a position is finite, and close enough to the origin that squared distances don't overflow.
inline bool IsInRange(const btVector3& position) {
    constexpr float kMaxCoordinate = 1e9f;
    // Comparisons with NaN are always false, so this rejects it, too.
    return std::abs(position.x()) < kMaxCoordinate && std::abs(position.y()) < kMaxCoordinate &&
           std::abs(position.z()) < kMaxCoordinate;
}

/// The shape of a collider, with its position and rotation relative to the object.
struct ColliderShape {
    /// Radius, in metres, with which Bullet rounds the edges of moving bodies, because this makes contacts more stable.
    /// The size of the bodies stays the same.
    static constexpr float kMargin = 0.001f;

    std::unique_ptr<btCollisionShape> form;
    Vector3 centre;
    Quaternion localRotation;

    // Mesh data that `form` points to. It must therefore exist until `form` is destroyed.
    struct Triangles {
        std::vector<Vector3> vertices;
        std::vector<int> indices;
        btTriangleIndexVertexArray view;
        btTriangleInfoMap edges;
    };
    std::unique_ptr<Triangles> triangles;

    /// Returns the shape's world transform for an object with this position and rotation.
    btTransform At(const Vector3& position, const Quaternion& rotation) const {
        return btTransform(ToBullet(rotation * localRotation), ToBullet(position + rotation * centre));
    }

    ~ColliderShape() { form.reset(); }
};

}  // namespace Quillory
