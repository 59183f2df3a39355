#include "engine/physics/RayCast.h"

#include "engine/physics/Facets.h"

namespace Quillory {

namespace {

/// Maximum distance, in metres, by which a ray may pass outside a triangle and still count as a hit. This closes the
/// gaps between neighbouring triangles.
constexpr double kEdgeTolerance = 1e-4;

/// The point where a ray enters a shape.
struct RayHit {
    /// Distance from the start of the ray, as a multiple of the length of its direction. Negative if the ray starts
    /// inside the shape or behind it. `RayCast` ignores such hits.
    double distance;
    Vector3d normal;
};

/// Returns where a ray enters a box that is centred at the origin. `half` is half the size of the box.
std::optional<RayHit> HitBox(const Vector3d& from, const Vector3d& direction, const Vector3d& half) {
    // The box is the space that three pairs of parallel planes have in common. The ray is inside the box from the last
    // time it enters the space between a pair, until the first time it leaves one. Callers ignore hits with a negative
    // distance: the ray then starts inside the box or behind it. So `entry` can start with any negative number.
    double entry = -1, exit = INFINITY;
    int entryAxis = 0;
    for (int axis = 0; axis < 3; ++axis) {
        const double speed = direction[axis];
        if (speed == 0) {
            // The ray is parallel to these planes.
            if (std::abs(from[axis]) > half[axis]) return std::nullopt;
            continue;
        }
        const double middle = -from[axis] / speed, extent = half[axis] / std::abs(speed);
        if (middle - extent > entry) {
            entry = middle - extent;
            entryAxis = axis;
        }
        exit = std::min(exit, middle + extent);
    }
    if (entry > exit) return std::nullopt;
    const Vector3d axisVector(entryAxis == 0, entryAxis == 1, entryAxis == 2);
    return RayHit{entry, axisVector * (direction[entryAxis] > 0 ? -1 : 1)};
}

/// Returns where a ray enters a sphere that is centred at the origin.
std::optional<RayHit> HitSphere(const Vector3d& from, const Vector3d& direction, double radius) {
    // Measure from the point of the ray that is nearest to the centre. If `from` is far away, measuring from there
    // would be too inaccurate.
    const double nearest = -from.Dot(direction) / direction.Dot(direction);
    const Vector3d nearestPoint = from + direction * nearest;
    // By Pythagoras, the ray enters the sphere this squared distance before its nearest point.
    const double squaredHalfChord = radius * radius - nearestPoint.Dot(nearestPoint);
    if (squaredHalfChord < 0) return std::nullopt;
    const double distance = nearest - std::sqrt(squaredHalfChord / direction.Dot(direction));
    return RayHit{distance, (from + direction * distance) * (1 / radius)};
}

/// Returns where a ray enters an upright capsule that is centred at the origin. `half` is half the distance between the
/// centres of its hemispheres.
std::optional<RayHit> HitCapsule(const Vector3d& from, const Vector3d& direction, double half, double radius) {
    // Height of the hemisphere to test. By default, use the hemisphere that a vertical ray hits first.
    double end = direction.y > 0 ? -half : half;

    // Seen from above, the capsule is a circle. Find out where the ray enters the circle, and whether it hits the side
    // of the capsule there, or passes above or below it. Distances are multiples of the direction's length, so the
    // distance of the horizontal ray also applies to the slanted one. If the ray starts inside the circle, the distance
    // is negative, and the rest works in the same way.
    const Vector3d horizontal{direction.x, 0, direction.z};
    const bool isSlanted = horizontal.Dot(horizontal) > 1e-12;
    if (isSlanted) {
        const auto side = HitSphere({from.x, 0, from.z}, horizontal, radius);
        if (!side) return std::nullopt;
        const double height = from.y + direction.y * side->distance;
        if (std::abs(height) <= half) return side;
        end = std::copysign(half, height);
    }
    return HitSphere(from - Vector3d(0, end, 0), direction, radius);
}

/// Returns where a ray hits the first triangle of a mesh.
std::optional<RayHit> HitMesh(const Vector3d& from, const Vector3d& direction, float reach,
                              const btCollisionShape& mesh) {
    std::optional<RayHit> nearest;
    VisitFacets(mesh, from.Rounded(), {0, 0, 0}, direction.Rounded(), reach, [&](const Facet& facet) {
        // Triangles are only hit from the front.
        const double height = facet.Height(from), approachSpeed = -facet.normal.Dot(direction);
        if (approachSpeed <= 0 || height < 0) return;

        const double distance = height / approachSpeed;
        const bool isFarther = nearest && distance >= nearest->distance;
        if (isFarther || !facet.Covers(from + direction * distance, kEdgeTolerance)) return;
        nearest = RayHit{distance, facet.normal};
    });
    return nearest;
}

/// Returns where a ray hits a mesh, or any other shape that is centred at the origin.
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
