#include "engine/physics/Probe.h"

#include "engine/physics/Facets.h"
#include "engine/physics/RayCast.h"

namespace Quillory {

namespace {

/// Maximum distance at which shapes count as touching, in metres.
constexpr double kTouching = 1e-5;
/// Maximum depth, in metres, at which a probe that starts inside an object can still leave it or slide along it.
constexpr double kSkin = 1e-4;
/// How far a sweep looks beyond its end, in metres, to tell whether the probe would sink into the object or only graze
/// it.
constexpr double kLookAhead = 0.01;

/// A box, sphere or capsule centred at the origin, represented by a core without rounding (a box, point or segment) and
/// a radius around it.
class ConvexCore {
public:
    explicit ConvexCore(const btCollisionShape& shape) : mBox(shape.getShapeType() == BOX_SHAPE_PROXYTYPE) {
        if (mBox) {
            mHalf = static_cast<const btBoxShape&>(shape).getHalfExtentsWithMargin();
        } else if (shape.getShapeType() == CAPSULE_SHAPE_PROXYTYPE) {
            mHalf.y = static_cast<const btCapsuleShape&>(shape).getHalfHeight();
            radius = static_cast<const btCapsuleShape&>(shape).getRadius();
        } else {
            radius = static_cast<const btSphereShape&>(shape).getRadius();
        }
    }

    SegmentDistance To(const Segment& axis) const {
        return mBox ? SegmentDistance::ToBox(axis, mHalf) : SegmentDistance::ToSegment(axis, {mHalf * -1, mHalf});
    }
    /// For a point inside a box, returns the direction and distance to the nearest face. For a sphere or capsule,
    /// expects a point at its centre or on its axis, and returns a distance of 0.
    std::pair<Vector3d, double> WayOut(const Vector3d& point) const {
        // The axis of a capsule is vertical, so any horizontal direction leads away from it.
        Vector3d direction{1, 0, 0};
        if (!mBox) return {direction, 0};
        double distance = INFINITY;
        for (int axis = 0; axis < 3; ++axis) {
            const double depth = mHalf[axis] - std::abs(point[axis]);
            if (!(depth < distance)) continue;
            distance = depth;
            const Vector3d axisVector(axis == 0, axis == 1, axis == 2);
            direction = axisVector * (point[axis] < 0 ? -1 : 1);
        }
        return {direction, distance};
    }

    double radius = 0;

private:
    bool mBox;
    /// Half the size of the core: for a capsule, only y is set; for a sphere, it is zero.
    Vector3d mHalf;
};

struct FacetCore {
    SegmentDistance To(const Segment& axis) const { return SegmentDistance::ToFacet(axis, facet); }

    const Facet& facet;
    double radius = 0;
};

Segment AxisIn(const btTransform& transform, const Probe& probe) {
    const Vector3d centre = (Vector3d(probe.centre) - transform.getOrigin()).Along(transform.getBasis());
    const Vector3d half = Vector3d(probe.halfAxis).Along(transform.getBasis());
    return {centre - half, centre + half};
}

btVector3 CentreOf(const Segment& axis) {
    return ((axis.from + axis.to) * 0.5).Rounded();
}

btVector3 HalfSizeOf(const Segment& axis, float radius) {
    return ((axis.to - axis.from) * 0.5).Rounded().absolute() + btVector3(radius, radius, radius);
}

/// A moving probe, in the local space of the object that it may hit.
struct Sweeper {
    Segment axis;
    double radius;
    Vector3d direction;

    /// Moves the probe until the distance between its axis and the other shape's core is only `minDistance`. The core
    /// is the shape without its radius: the centre of a sphere, or the axis of a capsule. Returns false if that doesn't
    /// happen within `reach`. Updates `travelled`, the distance that the probe has moved so far, and `gap`, the space
    /// between the axis and the core.
    template <class Core>
    bool Approach(const Core& core, double minDistance, double reach, double& travelled, SegmentDistance& gap) const {
        // Each round moves the probe as if the obstacle were a flat wall. This never moves it too far, because the core
        // is convex. If the probe still hasn't arrived after the last round, it is near enough.
        constexpr int kMaxRounds = 64;
        for (int round = 0; round < kMaxRounds; ++round) {
            const double distance = gap.offset.Length();
            if (distance <= minDistance + 1e-7) break;
            // How much nearer the probe comes per metre of its movement.
            const double speed = -direction.Dot(gap.offset) / distance;
            if (speed <= 1e-9) return false;
            travelled += (distance - minDistance) / speed;
            // `reach` may be the distance to an earlier contact, which was rounded to `float`, too.
            if (static_cast<float>(travelled) > reach) return false;
            gap = core.To(axis + direction * travelled);
        }
        return true;
    }

    /// Returns the first contact with the shape, if there is one within `reach`.
    template <class Core>
    std::optional<Probe::Contact> FirstContactWith(const Core& core, double reach) const {
        // Distance between the probe's axis and the core when the surfaces touch. Below, `kSkin` is subtracted from it,
        // so it must be clearly greater than that, even if neither shape has a radius.
        const double contactDistance = std::max(radius + core.radius, 3 * kSkin);
        SegmentDistance gap = core.To(axis);
        const double startDistance = gap.offset.Length();
        const bool startsInside = startDistance < contactDistance - kSkin;
        if (startsInside)
            return Probe::Contact{.distance = 0, .point = {0, 0, 0}, .normal = -direction.Rounded(), .inside = true};

        double travelled = 0;
        if (!Approach(core, contactDistance, reach, travelled, gap)) return std::nullopt;
        const Vector3d normal = gap.offset * (1 / gap.offset.Length());
        const Probe::Contact contact{.distance = static_cast<float>(travelled),
                                     .point = (gap.point + normal * core.radius).Rounded(),
                                     .normal = normal.Rounded()};

        // Ignore objects that are only grazed. To find out, let the probe move on, as if nothing stopped it: if it
        // really hits the object, it soon sinks in by `kSkin`.
        const double sunkDistance = std::min(startDistance, contactDistance) - kSkin;
        if (!Approach(core, sunkDistance, reach + kLookAhead, travelled, gap)) return std::nullopt;
        return contact;
    }

    /// Returns the first contact with a triangle of the mesh, if there is one within `reach`.
    std::optional<Probe::Contact> FirstContactWithMesh(const btCollisionShape& mesh, float reach) const {
        std::optional<Probe::Contact> nearest;
        VisitFacets(mesh, CentreOf(axis), HalfSizeOf(axis, radius), direction.Rounded(), reach,
                    [&](const Facet& facet) {
                        // If the probe starts inside a triangle, no other contact can be nearer.
                        if (nearest && nearest->inside) return;
                        const double height = std::max(facet.Height(axis.from), facet.Height(axis.to));
                        if (height < -radius) return;

                        // If the probe's axis is behind the triangle, the probe can't hit it any more. It may only
                        // start inside the triangle, having sunk in from the front.
                        const bool isBehind = height < 0;
                        const auto contact = FirstContactWith(FacetCore{facet}, isBehind ? 0 : reach);
                        if (!contact) return;
                        // `reach` is the distance of the nearest contact so far.
                        const bool isFarther = nearest && contact->distance >= reach;
                        if (!contact->inside && (isBehind || isFarther)) return;
                        nearest = contact;
                        reach = contact->distance;
                    });
        return nearest;
    }
};

}  // namespace

Probe Probe::InscribedIn(const btCollisionObject& object) {
    const btCollisionShape& shape = *object.getCollisionShape();
    const btMatrix3x3& axes = object.getWorldTransform().getBasis();
    Probe probe{object.getWorldTransform().getOrigin()};
    if (shape.getShapeType() == CAPSULE_SHAPE_PROXYTYPE) {
        const auto& capsule = static_cast<const btCapsuleShape&>(shape);
        probe.halfAxis = axes.getColumn(1) * capsule.getHalfHeight();
        probe.radius = capsule.getRadius();
    } else if (shape.getShapeType() == SPHERE_SHAPE_PROXYTYPE) {
        probe.radius = static_cast<const btSphereShape&>(shape).getRadius();
    } else if (shape.getShapeType() == BOX_SHAPE_PROXYTYPE) {
        // A capsule along the longest side of the box, as wide as the shortest one.
        const btVector3 half = static_cast<const btBoxShape&>(shape).getHalfExtentsWithMargin();
        probe.radius = half[half.minAxis()];
        probe.halfAxis = axes.getColumn(half.maxAxis()) * (half[half.maxAxis()] - probe.radius);
    }
    return probe;
}

std::optional<Probe::Contact> Probe::Sweep(const btVector3& direction, float reach,
                                           const btCollisionObject& object) const {
    const btTransform& transform = object.getWorldTransform();
    const btCollisionShape& shape = *object.getCollisionShape();
    const Sweeper sweeper{AxisIn(transform, *this), radius, Vector3d(direction).Along(transform.getBasis())};
    std::optional<Contact> contact;
    if (IsRay()) {
        contact = RayCast(sweeper.axis.from, sweeper.direction, reach, shape);
    } else if (shape.isConvex()) {
        contact = sweeper.FirstContactWith(ConvexCore(shape), reach);
    } else {
        contact = sweeper.FirstContactWithMesh(shape, reach);
    }
    if (!contact) return std::nullopt;
    if (!contact->inside) contact->point = transform * contact->point;
    contact->normal = transform.getBasis() * contact->normal;
    return contact;
}

std::optional<float> Probe::DistanceIfTouching(const btCollisionObject& object) const {
    const btCollisionShape& shape = *object.getCollisionShape();
    const Segment axis = AxisIn(object.getWorldTransform(), *this);
    double distance = INFINITY;
    if (shape.isConvex()) {
        const ConvexCore core(shape);
        distance = std::max(core.To(axis).offset.Length() - core.radius, 0.0);
    } else {
        VisitFacets(shape, CentreOf(axis), HalfSizeOf(axis, radius), [&](const Facet& facet) {
            distance = std::min(distance, SegmentDistance::ToFacet(axis, facet).offset.Length());
        });
    }
    if (distance > radius + kTouching) return std::nullopt;
    return static_cast<float>(distance);
}

/// Returns the direction from the nearest point on the surface of a convex object to this spot, and their distance,
/// which is negative if the spot is inside the object.
static std::pair<Vector3d, double> WayFromSurface(const ConvexCore& core, const Segment& spot) {
    const Vector3d offset = core.To(spot).offset;
    const double distance = offset.Length();
    const bool isOutsideCore = distance > 1e-9;
    if (isOutsideCore) return {offset * (1 / distance), distance - core.radius};
    const auto [wayOut, depthInCore] = core.WayOut(spot.from);
    return {wayOut, -depthInCore - core.radius};
}

void Probe::AddNearPoints(const btCollisionObject& object, float maxDistance, float maxDepth,
                          std::vector<Contact>& found) const {
    const btTransform& transform = object.getWorldTransform();
    const btCollisionShape& shape = *object.getCollisionShape();
    // The centre of the sphere, as a segment without length.
    const Segment spot = AxisIn(transform, {centre});
    // `distance` is measured from the centre of the sphere. It is negative if the centre is inside the object.
    const auto add = [&](const Vector3d& normal, double distance) {
        if (distance - radius > maxDistance) return;
        const btVector3 outward = transform.getBasis() * normal.Rounded();
        found.push_back({static_cast<float>(distance) - radius, centre - outward * distance, outward});
    };
    if (shape.isConvex()) {
        const auto [normal, distance] = WayFromSurface(ConvexCore(shape), spot);
        return add(normal, distance);
    }
    const float searchRadius = std::max(radius + maxDistance, maxDepth);
    VisitFacets(shape, CentreOf(spot), HalfSizeOf(spot, searchRadius), [&](const Facet& facet) {
        const double height = facet.Height(spot.from);
        if (height < -maxDepth || height > radius + maxDistance) return;
        if (facet.Covers(spot.from)) return add(facet.normal, height);
        // The nearest point is on an edge. It only counts from the front: from behind, the direction from the edge to
        // the centre points further into the object, not out of it.
        const Vector3d offset = SegmentDistance::ToFacet(spot, facet).offset;
        if (height > 1e-9) add(offset * (1 / offset.Length()), offset.Length());
    });
}

BoundsTest::BoundsTest(const Probe& probe, const btVector3& direction)
    : mCentre(probe.centre), mHalfSize(probe.HalfSize()) {
    // Don't divide by 0: `Enter` multiplies by these values, and 0 times infinity isn't a number.
    for (int axis = 0; axis < 3; ++axis) mInverse[axis] = direction[axis] == 0 ? 1e18f : 1 / direction[axis];
}

float BoundsTest::Enter(const btVector3& low, const btVector3& high, float reach) const {
    // Enlarge the box by the size of the probe, and follow the probe's centre. It is inside the box while it is between
    // both faces of every axis.
    float entry = 0, exit = reach;
    for (int axis = 0; axis < 3; ++axis) {
        const float a = (low[axis] - mHalfSize[axis] - mCentre[axis]) * mInverse[axis];
        const float b = (high[axis] + mHalfSize[axis] - mCentre[axis]) * mInverse[axis];
        entry = std::max(entry, std::min(a, b));
        exit = std::min(exit, std::max(a, b));
    }
    return entry <= exit ? entry : std::numeric_limits<float>::infinity();
}

}  // namespace Quillory
