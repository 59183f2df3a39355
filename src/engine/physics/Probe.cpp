#include "engine/physics/Probe.h"

#include <BulletCollision/CollisionShapes/btTriangleShape.h>
#include <BulletCollision/NarrowPhaseCollision/btVoronoiSimplexSolver.h>

#include "engine/physics/RayCast.h"

namespace Quillory {

namespace {

/// Closer than this counts as touching, in metres.
constexpr float kTouching = 1e-5f;
/// A probe may start so deep in an object and still leave it or slide along.
constexpr float kSkin = 1e-4f;

/// The way from a convex shape's core, which leaves out its margin, to the axis of a probe.
struct Gap {
    float distance = 0;
    btVector3 normal{0, 0, 0}, point{0, 0, 0};
};

Gap Measure(const btConvexShape& shape, const Probe& probe) {
    const btVector3 low = probe.centre - probe.halfAxis, high = probe.centre + probe.halfAxis;
    btVoronoiSimplexSolver simplex;
    simplex.reset();
    simplex.setEqualVertexThreshold(0);
    btVector3 core = shape.localGetSupportVertexWithoutMarginNonVirtual(probe.centre);
    btVector3 way = low - core;
    simplex.addVertex(way, low, core);
    float squared = way.length2();
    for (int round = 0; round < 64; ++round) {
        const btVector3& end = low.dot(way) < high.dot(way) ? low : high;
        core = shape.localGetSupportVertexWithoutMarginNonVirtual(way);
        const btVector3 corner = end - core;
        if (squared - way.dot(corner) <= 1e-6f * squared || simplex.inSimplex(corner)) break;
        simplex.addVertex(corner, end, core);
        btVector3 shorter;
        if (!simplex.closest(shorter) || shorter.length2() >= squared) break;
        way = shorter;
        squared = way.length2();
        if (squared < 1e-10f || simplex.fullSimplex()) return {};
    }
    Gap gap;
    btVector3 end;
    simplex.compute_points(end, gap.point);
    gap.distance = std::sqrt(squared);
    gap.normal = way / gap.distance;
    return gap;
}

/// The gap falls along the way like a convex curve, so that each step to where it would end on a flat wall stays short
/// of the contact, and a few reach it.
std::optional<Probe::Contact> SweepConvex(Probe probe, const btVector3& direction, float reach,
                                          const btConvexShape& shape) {
    const float margin = shape.getMarginNonVirtual();
    const btVector3 start = probe.centre;
    float travelled = 0;
    Gap gap;
    for (int round = 0; round < 32; ++round) {
        gap = Measure(shape, probe);
        const float space = gap.distance - margin - probe.radius;
        if (round == 0 && space < -kSkin) return Probe::Contact{0, {0, 0, 0}, -direction, true};
        const float approach = -direction.dot(gap.normal);
        if (approach <= kTouching) return std::nullopt;
        travelled = std::max(travelled + space / approach, 0.0f);
        if (travelled > reach) return std::nullopt;
        if (space <= kTouching) break;
        probe.centre = start + direction * travelled;
    }
    return Probe::Contact{travelled, gap.point + gap.normal * margin, gap.normal};
}

class NearestTriangle final : public btTriangleCallback {
public:
    NearestTriangle(const Probe& probe, const btVector3& direction, float reach, bool backFaces)
        : mProbe(probe), mDirection(direction), mReach(reach), mBackFaces(backFaces) {}

    void processTriangle(btVector3* corners, int, int) override {
        const btVector3 outside = (corners[1] - corners[0]).cross(corners[2] - corners[0]);
        if (!mBackFaces && outside.dot(mProbe.centre - corners[0]) < 0) return;
        btTriangleShape triangle(corners[0], corners[1], corners[2]);
        triangle.setMargin(0);
        const auto contact = SweepConvex(mProbe, mDirection, mReach, triangle);
        if (!contact || (nearest && contact->distance >= nearest->distance)) return;
        nearest = contact;
        mReach = contact->distance;
    }

    std::optional<Probe::Contact> nearest;

private:
    const Probe& mProbe;
    const btVector3& mDirection;
    float mReach;
    const bool mBackFaces;
};

class TouchingTriangles final : public btTriangleCallback {
public:
    explicit TouchingTriangles(const Probe& probe) : mProbe(probe) {}

    void processTriangle(btVector3* corners, int, int) override {
        btTriangleShape triangle(corners[0], corners[1], corners[2]);
        triangle.setMargin(0);
        nearest = std::min(nearest, Measure(triangle, mProbe).distance);
    }

    float nearest = std::numeric_limits<float>::infinity();

private:
    const Probe& mProbe;
};

}  // namespace

Probe Probe::SeenFrom(const btTransform& place) const {
    return {place.invXform(centre), halfAxis * place.getBasis(), radius};
}

Probe Probe::Inside(const btCollisionObject& object) {
    const btCollisionShape& shape = *object.getCollisionShape();
    Probe probe{object.getWorldTransform().getOrigin()};
    if (shape.getShapeType() == CAPSULE_SHAPE_PROXYTYPE) {
        const auto& capsule = static_cast<const btCapsuleShape&>(shape);
        probe.halfAxis = object.getWorldTransform().getBasis().getColumn(1) * capsule.getHalfHeight();
        probe.radius = capsule.getRadius();
    } else if (shape.getShapeType() == SPHERE_SHAPE_PROXYTYPE) {
        probe.radius = static_cast<const btSphereShape&>(shape).getRadius();
    } else if (shape.getShapeType() == BOX_SHAPE_PROXYTYPE) {
        const btVector3 half = static_cast<const btBoxShape&>(shape).getHalfExtentsWithMargin();
        probe.radius = half[half.minAxis()];
    }
    return probe;
}

std::optional<Probe::Contact> Probe::Sweep(const btVector3& direction, float reach, const btCollisionObject& object,
                                           bool backFaces) const {
    const btTransform& place = object.getWorldTransform();
    const btCollisionShape& shape = *object.getCollisionShape();
    const Probe probe = SeenFrom(place);
    const btVector3 way = direction * place.getBasis();
    std::optional<Contact> contact;
    if (IsRay()) {
        contact = RayCast(probe.centre, way, reach, shape, backFaces);
    } else if (shape.isConvex()) {
        contact = SweepConvex(probe, way, reach, static_cast<const btConvexShape&>(shape));
    } else {
        auto& mesh = const_cast<btBvhTriangleMeshShape&>(static_cast<const btBvhTriangleMeshShape&>(shape));
        const btVector3 half = probe.HalfSize();
        const btVector3 end = probe.centre + way * WayThrough(mesh, probe.centre, reach + half.length());
        NearestTriangle triangles(probe, way, reach, backFaces);
        mesh.performConvexcast(&triangles, probe.centre, end, -half, half);
        contact = triangles.nearest;
    }
    if (!contact) return std::nullopt;
    if (!contact->inside) contact->point = place * contact->point;
    contact->normal = place.getBasis() * contact->normal;
    return contact;
}

std::optional<float> Probe::Touch(const btCollisionObject& object) const {
    const btCollisionShape& shape = *object.getCollisionShape();
    const Probe probe = SeenFrom(object.getWorldTransform());
    float distance = 0;
    if (shape.isConvex()) {
        const auto& convex = static_cast<const btConvexShape&>(shape);
        distance = std::max(Measure(convex, probe).distance - convex.getMarginNonVirtual(), 0.0f);
    } else {
        TouchingTriangles triangles(probe);
        const btVector3 half = probe.HalfSize();
        static_cast<const btBvhTriangleMeshShape&>(shape).processAllTriangles(&triangles, probe.centre - half,
                                                                              probe.centre + half);
        distance = triangles.nearest;
    }
    if (distance > radius + kTouching) return std::nullopt;
    return distance;
}

BoundsTest::BoundsTest(const Probe& probe, const btVector3& direction)
    : mCentre(probe.centre), mHalfSize(probe.HalfSize()) {
    for (int axis = 0; axis < 3; ++axis) mInverse[axis] = direction[axis] == 0 ? 1e18f : 1 / direction[axis];
}

float BoundsTest::Enter(const btVector3& low, const btVector3& high, float reach) const {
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
