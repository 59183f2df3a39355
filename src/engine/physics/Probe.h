#pragma once

#include <btBulletCollisionCommon.h>

#include <optional>
#include <vector>

namespace Quillory {

/// What a query sends through the scene: a sphere, a capsule when its half axis has a length, a ray without a radius.
struct Probe {
    btVector3 centre;
    btVector3 halfAxis{0, 0, 0};
    float radius = 0;

    struct Contact {
        /// Along the way; 0 with a zero point when the probe starts inside.
        float distance;
        btVector3 point, normal;
        bool inside = false;

        /// Whether a point lies in or behind this surface, as the inner edge of a floor does: nothing can meet it.
        bool Hides(const btVector3& other) const { return normal.dot(other - point) < 0.001f; }
    };

    /// The largest probe that fits into a convex object.
    static Probe Inside(const btCollisionObject& object);

    /// The first contact with the object within `reach` along a direction of length 1. Rays do not see what they start
    /// in, nothing sees the back of a triangle, and what the sweep only grazes is no contact.
    std::optional<Contact> Sweep(const btVector3& direction, float reach, const btCollisionObject& object) const;
    /// How far the axis is from the object, when the probe touches it.
    std::optional<float> Touch(const btCollisionObject& object) const;
    /// For a sphere: adds the places of the object that are at most `room` away, with a negative distance where it
    /// has sunk in. A triangle counts until the centre is `depth` behind it.
    void Near(const btCollisionObject& object, float room, float depth, std::vector<Contact>& found) const;

    btVector3 HalfSize() const { return halfAxis.absolute() + btVector3(radius, radius, radius); }

private:
    bool IsRay() const { return radius <= 0 && halfAxis.isZero(); }
};

/// Where a probe on its way enters boxes.
class BoundsTest {
public:
    BoundsTest(const Probe& probe, const btVector3& direction);

    /// Infinite when it passes by or stays out within `reach`.
    float Enter(const btVector3& low, const btVector3& high, float reach) const;

private:
    btVector3 mCentre, mHalfSize, mInverse;
};

}  // namespace Quillory
