#include "engine/physics/Overlaps.h"

#include "engine/physics/Facets.h"
#include "engine/physics/Probe.h"

namespace Quillory {

namespace {

bool IsBox(const btCollisionObject& object) {
    return object.getCollisionShape()->getShapeType() == BOX_SHAPE_PROXYTYPE;
}

/// A box in the local space of another object.
struct RotatedBox {
    RotatedBox(const btCollisionObject& box, const btTransform& space)
        : centre((Vector3d(box.getWorldTransform().getOrigin()) - space.getOrigin()).Along(space.getBasis())),
          half(static_cast<const btBoxShape*>(box.getCollisionShape())->getHalfExtentsWithMargin()) {
        for (int i = 0; i < 3; ++i) {
            edges[i] = Vector3d(box.getWorldTransform().getBasis().getColumn(i)).Along(space.getBasis());
        }
    }

    double ExtentAlong(const Vector3d& axis) const {
        return half.x * std::abs(edges[0].Dot(axis)) + half.y * std::abs(edges[1].Dot(axis)) +
               half.z * std::abs(edges[2].Dot(axis));
    }
    std::pair<double, double> ProjectOnto(const Vector3d& axis) const {
        return {centre.Dot(axis) - ExtentAlong(axis), centre.Dot(axis) + ExtentAlong(axis)};
    }

    /// Returns whether the box intersects another convex shape. Uses the separating axis theorem: the shapes are apart
    /// if their projections onto a face normal, or onto the cross product of two edges, don't overlap.
    template <class Projection>
    bool Intersects(std::span<const Vector3d> otherFaces, std::span<const Vector3d> otherEdges,
                    Projection&& otherProjection) const {
        const auto areSeparated = [&](const Vector3d& axis) {
            const auto [low, high] = ProjectOnto(axis);
            const auto [otherLow, otherHigh] = otherProjection(axis);
            return axis.Dot(axis) > 1e-10 && (low > otherHigh || otherLow > high);
        };
        if (std::ranges::any_of(edges, areSeparated) || std::ranges::any_of(otherFaces, areSeparated)) return false;
        for (const Vector3d& edge : edges) {
            if (std::ranges::any_of(otherEdges,
                                    [&](const Vector3d& other) { return areSeparated(edge.Cross(other)); })) {
                return false;
            }
        }
        return true;
    }

    Vector3d centre, half;
    std::array<Vector3d, 3> edges;
};

/// Returns whether the box intersects a triangle of the mesh. The box is in the local space of the mesh.
bool BoxIntersectsMesh(const RotatedBox& box, const btCollisionShape& mesh) {
    // Half the size of the box's bounds, whose sides are parallel to the axes.
    const Vector3d half{box.ExtentAlong({1, 0, 0}), box.ExtentAlong({0, 1, 0}), box.ExtentAlong({0, 0, 1})};
    bool intersects = false;
    VisitFacets(mesh, box.centre.Rounded(), half.Rounded(), [&](const Facet& facet) {
        if (intersects) return;
        const Vector3d &a = facet.corners[0], &b = facet.corners[1], &c = facet.corners[2];
        const Vector3d edges[] = {b - a, c - b, a - c};
        const auto projection = [&](const Vector3d& axis) {
            return std::minmax({a.Dot(axis), b.Dot(axis), c.Dot(axis)});
        };
        intersects = box.Intersects({&facet.normal, 1}, edges, projection);
    });
    return intersects;
}

}  // namespace

// Spheres and capsules are compared by their distance from the other shape, and boxes with `RotatedBox::Intersects`.
bool Overlaps(const btCollisionObject& a, const btCollisionObject& b) {
    // A probe can have the exact shape of a sphere or capsule, and can be compared with all shapes.
    const auto isRound = [](const btCollisionObject& one) {
        return one.getCollisionShape()->isConvex() && !IsBox(one);
    };
    if (isRound(a)) return Probe::InscribedIn(a).DistanceIfTouching(b).has_value();
    if (isRound(b)) return Probe::InscribedIn(b).DistanceIfTouching(a).has_value();

    // Only boxes and meshes are left.
    const bool areMeshes = !IsBox(a) && !IsBox(b);
    if (areMeshes) return false;
    if (!IsBox(a)) return Overlaps(b, a);
    const RotatedBox box(a, b.getWorldTransform());
    if (!IsBox(b)) return BoxIntersectsMesh(box, *b.getCollisionShape());
    const RotatedBox other(b, b.getWorldTransform());
    return box.Intersects(other.edges, other.edges, [&](const Vector3d& axis) { return other.ProjectOnto(axis); });
}

}  // namespace Quillory
