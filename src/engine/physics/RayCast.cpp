#include "engine/physics/RayCast.h"

#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>

namespace Quillory {

namespace {

using Contact = Probe::Contact;

std::optional<Contact> HitBox(const btVector3& from, const btVector3& direction, float reach, const btVector3& half) {
    float entry = -1, exit = reach;
    int side = 0;
    for (int axis = 0; axis < 3; ++axis) {
        const float speed = direction[axis];
        if (speed == 0) {
            if (std::abs(from[axis]) > half[axis]) return std::nullopt;
            continue;
        }
        const float middle = -from[axis] / speed, extent = half[axis] / std::abs(speed);
        if (middle - extent > entry) {
            entry = middle - extent;
            side = axis;
        }
        exit = std::min(exit, middle + extent);
    }
    if (entry < 0 || entry > exit) return std::nullopt;
    btVector3 normal(0, 0, 0);
    normal[side] = direction[side] > 0 ? -1.0f : 1.0f;
    return Contact{entry, from + direction * entry, normal};
}

std::optional<Contact> HitSphere(const btVector3& from, const btVector3& direction, float reach,
                                 const btVector3& centre, float radius) {
    const btVector3 way = centre - from;
    const float nearest = way.dot(direction);
    // From the nearest point, not from the start: a far start would cost the precision.
    const float rest = radius * radius - (way - direction * nearest).length2();
    if (rest < 0) return std::nullopt;
    const float distance = nearest - std::sqrt(rest);
    if (distance < 0 || distance > reach) return std::nullopt;
    const btVector3 point = from + direction * distance;
    return Contact{distance, point, (point - centre) / radius};
}

std::optional<Contact> HitCapsule(const btVector3& from, const btVector3& direction, float reach, float half,
                                  float radius) {
    const btVector3 flatFrom(from.x(), 0, from.z()), flat(direction.x(), 0, direction.z());
    const float speed = flat.length2();
    // The end that a ray along the axis meets first.
    float end = direction.y() > 0 ? -half : half;
    if (speed > 1e-12f) {
        const float nearest = -flatFrom.dot(flat) / speed;
        const float rest = radius * radius - (flatFrom + flat * nearest).length2();
        if (rest < 0) return std::nullopt;
        const float distance = nearest - std::sqrt(rest / speed);
        const btVector3 point = from + direction * distance;
        if (std::abs(point.y()) <= half) {
            if (distance < 0 || distance > reach) return std::nullopt;
            return Contact{distance, point, btVector3(point.x(), 0, point.z()) / radius};
        }
        end = std::copysign(half, point.y());
    }
    return HitSphere(from, direction, reach, {0, end, 0}, radius);
}

struct NearestOnRay final : btTriangleRaycastCallback {
    using btTriangleRaycastCallback::btTriangleRaycastCallback;

    btScalar reportHit(const btVector3& normal, btScalar fraction, int, int) override {
        found = true;
        hitNormal = normal;
        return fraction;
    }

    bool found = false;
    btVector3 hitNormal;
};

std::optional<Contact> HitMesh(const btVector3& from, const btVector3& direction, float reach,
                               const btBvhTriangleMeshShape& mesh, bool backFaces) {
    const float length = WayThrough(mesh, from, reach);
    const btVector3 to = from + direction * length;
    NearestOnRay nearest(from, to, backFaces ? btTriangleRaycastCallback::kF_None
                                                      : btTriangleRaycastCallback::kF_FilterBackfaces);
    const_cast<btBvhTriangleMeshShape&>(mesh).performRaycast(&nearest, from, to);
    const float distance = nearest.m_hitFraction * length;
    if (!nearest.found || distance > reach) return std::nullopt;
    return Contact{distance, from + direction * distance, nearest.hitNormal};
}

}  // namespace

float WayThrough(const btBvhTriangleMeshShape& mesh, const btVector3& from, float reach) {
    btVector3 centre;
    float radius = 0;
    mesh.getBoundingSphere(centre, radius);
    return std::max(std::min(reach, (centre - from).length() + radius), 0.001f);
}

std::optional<Contact> RayCast(const btVector3& from, const btVector3& direction, float reach,
                               const btCollisionShape& shape, bool backFaces) {
    switch (shape.getShapeType()) {
        case BOX_SHAPE_PROXYTYPE:
            return HitBox(from, direction, reach, static_cast<const btBoxShape&>(shape).getHalfExtentsWithMargin());
        case SPHERE_SHAPE_PROXYTYPE:
            return HitSphere(from, direction, reach, {0, 0, 0}, static_cast<const btSphereShape&>(shape).getRadius());
        case CAPSULE_SHAPE_PROXYTYPE: {
            const auto& capsule = static_cast<const btCapsuleShape&>(shape);
            return HitCapsule(from, direction, reach, capsule.getHalfHeight(), capsule.getRadius());
        }
        default:
            return HitMesh(from, direction, reach, static_cast<const btBvhTriangleMeshShape&>(shape), backFaces);
    }
}

}  // namespace Quillory
