#pragma once

#include <btBulletCollisionCommon.h>

#include <optional>
#include <vector>

namespace Quillory {

/// The shape that a query moves through the scene: a sphere, a capsule if `halfAxis` isn't zero, or a ray if both
/// `halfAxis` and `radius` are zero.
struct Probe {
    btVector3 centre;
    btVector3 halfAxis{0, 0, 0};
    float radius = 0;

    struct Contact {
        /// Distance that the probe moved before the contact. If it started inside the object, both `distance` and
        /// `point` are zero.
        float distance;
        btVector3 point, normal;
        bool inside = false;
    };

    /// Returns the largest sphere or capsule that fits into a convex object.
    static Probe InscribedIn(const btCollisionObject& object);

    /// Returns the first contact within `reach`. The direction must be a unit vector. Rays ignore objects that they
    /// start inside. Mesh triangles are only hit from the front. Objects that are only grazed are ignored.
    std::optional<Contact> Sweep(const btVector3& direction, float reach, const btCollisionObject& object) const;
    /// Returns the distance between the probe's axis and the object. Null if the probe doesn't touch it.
    std::optional<float> DistanceIfTouching(const btCollisionObject& object) const;
    /// Only for spheres. Adds the nearest point of the object, or of each triangle of a mesh, if it is at most
    /// `maxDistance` away from the sphere's surface. The distance is negative if the sphere overlaps the object. A
    /// triangle is ignored if the sphere's centre is more than `maxDepth` behind it.
    void AddNearPoints(const btCollisionObject& object, float maxDistance, float maxDepth,
                       std::vector<Contact>& found) const;

    btVector3 HalfSize() const { return halfAxis.absolute() + btVector3(radius, radius, radius); }

private:
    bool IsRay() const { return radius <= 0 && halfAxis.isZero(); }
};

/// Returns whether a point is behind the plane of a surface, or on it. A probe that touches the surface can't touch
/// this point. For example, it can't touch the edges between the triangles of a flat floor.
inline bool IsBehindSurface(const btVector3& point, const btVector3& onSurface, const btVector3& normal) {
    return normal.dot(point - onSurface) < 0.001f;
}

/// Calculates where a moving probe enters bounding boxes.
class BoundsTest {
public:
    BoundsTest(const Probe& probe, const btVector3& direction);

    /// Returns the distance until the probe enters the box. Infinite if that doesn't happen within `reach`.
    float Enter(const btVector3& low, const btVector3& high, float reach) const;

private:
    btVector3 mCentre, mHalfSize, mInverse;
};

}  // namespace Quillory
