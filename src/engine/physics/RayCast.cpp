#include "engine/physics/RayCast.h"

#include "engine/physics/Facets.h"

namespace Quillory {

namespace {

/// Maximum distance, in metres, by which a ray may pass outside a triangle and still count as a hit. This closes the
/// gaps between neighbouring triangles.
constexpr double kEdgeTolerance = 1e-4;

struct RayHit {
    double distance;
    Vector3d normal;
};

std::optional<RayHit> HitBox(const Vector3d& from, const Vector3d& direction, const Vector3d& half) {
    double entry = -1, exit = INFINITY;
    int side = 0;
    for (int axis = 0; axis < 3; ++axis) {
        const double speed = direction[axis];
        if (speed == 0) {
            if (std::abs(from[axis]) > half[axis]) return std::nullopt;
            continue;
        }
        const double middle = -from[axis] / speed, extent = half[axis] / std::abs(speed);
        if (middle - extent > entry) {
            entry = middle - extent;
            side = axis;
        }
        exit = std::min(exit, middle + extent);
    }
    if (entry > exit) return std::nullopt;
    return RayHit{entry, Vector3d(side == 0, side == 1, side == 2) * (direction[side] > 0 ? -1 : 1)};
}

std::optional<RayHit> HitSphere(const Vector3d& from, const Vector3d& direction, double radius) {
    const double nearest = -from.Dot(direction) / direction.Dot(direction);
    // Measure from the point of the ray that is nearest to the centre. If `from` is far away, measuring from there
    // would be too inaccurate.
    const Vector3d past = from + direction * nearest;
    const double rest = radius * radius - past.Dot(past);
    if (rest < 0) return std::nullopt;
    const double distance = nearest - std::sqrt(rest / direction.Dot(direction));
    return RayHit{distance, (from + direction * distance) * (1 / radius)};
}

std::optional<RayHit> HitCapsule(const Vector3d& from, const Vector3d& direction, double half, double radius) {
    const Vector3d flat{direction.x, 0, direction.z};
    // Position of the hemisphere to test. By default, use the hemisphere that a ray parallel to the axis hits first.
    double end = direction.y > 0 ? -half : half;
    if (flat.Dot(flat) > 1e-12) {
        const auto side = HitSphere({from.x, 0, from.z}, flat, radius);
        if (!side) return std::nullopt;
        const double height = from.y + direction.y * side->distance;
        if (std::abs(height) <= half) return side;
        end = std::copysign(half, height);
    }
    return HitSphere(from - Vector3d(0, end, 0), direction, radius);
}

std::optional<RayHit> HitMesh(const Vector3d& from, const Vector3d& direction, float reach,
                              const btCollisionShape& mesh) {
    std::optional<RayHit> nearest;
    VisitFacets(mesh, from.Rounded(), {0, 0, 0}, direction.Rounded(), reach, [&](const Facet& facet) {
        const double height = facet.Height(from), speed = -facet.normal.Dot(direction);
        if (speed <= 0 || height < 0) return;
        const double distance = height / speed;
        if ((nearest && distance >= nearest->distance) || !facet.Covers(from + direction * distance, kEdgeTolerance))
            return;
        nearest = RayHit{distance, facet.normal};
    });
    return nearest;
}

std::optional<RayHit> HitShape(const Vector3d& from, const Vector3d& direction, float reach,
                               const btCollisionShape& shape) {
    switch (shape.getShapeType()) {
        case BOX_SHAPE_PROXYTYPE:
            return HitBox(from, direction, static_cast<const btBoxShape&>(shape).getHalfExtentsWithMargin());
        case SPHERE_SHAPE_PROXYTYPE:
            return HitSphere(from, direction, static_cast<const btSphereShape&>(shape).getRadius());
        case CAPSULE_SHAPE_PROXYTYPE: {
            const auto& capsule = static_cast<const btCapsuleShape&>(shape);
            return HitCapsule(from, direction, capsule.getHalfHeight(), capsule.getRadius());
        }
        default: return HitMesh(from, direction, reach, shape);
    }
}

}  // namespace

std::optional<Probe::Contact> RayCast(const Vector3d& from, const Vector3d& direction, float reach,
                                      const btCollisionShape& shape) {
    const auto hit = HitShape(from, direction, reach, shape);
    if (!hit || hit->distance < 0 || static_cast<float>(hit->distance) > reach) return std::nullopt;
    return Probe::Contact{static_cast<float>(hit->distance), (from + direction * hit->distance).Rounded(),
                          hit->normal.Rounded()};
}

}  // namespace Quillory
