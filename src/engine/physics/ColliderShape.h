#pragma once

#include <BulletCollision/CollisionShapes/btTriangleInfoMap.h>
#include <btBulletCollisionCommon.h>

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

/// Whether the squares of distances around this place are still numbers.
inline bool Measurable(const btVector3& place) {
    constexpr float kFarthest = 1e9f;
    // A comparison with what is not a number fails.
    return std::abs(place.x()) < kFarthest && std::abs(place.y()) < kFarthest && std::abs(place.z()) < kFarthest;
}

/// The form of a collider and its place on the object.
struct ColliderShape {
    /// For moving bodies it rounds the edges by so much, which steadies contacts; the faces stay where they are.
    static constexpr float kMargin = 0.001f;

    std::unique_ptr<btCollisionShape> form;
    Vector3 centre;
    Quaternion turn;

    // What a mesh refers to; freed after it.
    struct Triangles {
        std::vector<Vector3> vertices;
        std::vector<int> indices;
        btTriangleIndexVertexArray view;
        btTriangleInfoMap edges;
    };
    std::unique_ptr<Triangles> triangles;

    /// Where it stands for an object at this place.
    btTransform At(const Vector3& position, const Quaternion& rotation) const {
        return btTransform(ToBullet(rotation * turn), ToBullet(position + rotation * centre));
    }

    ~ColliderShape() { form.reset(); }
};

}  // namespace Quillory
