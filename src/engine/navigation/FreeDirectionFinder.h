#pragma once

#include <optional>
#include <vector>

#include "engine/math/Vector.h"

namespace Quillory {

/// Finds the horizontal direction that is closest to an agent's desired direction and isn't blocked by neighbours. The
/// order in which neighbours are added doesn't matter. Has no shared state, so each job can use its own instance.
class FreeDirectionFinder {
public:
    /// Ignores neighbours whose edge is more than `range` away from the agent's centre.
    FreeDirectionFinder(const Vector3& position, const Vector3& desiredDirection, float radius, float range);
    FreeDirectionFinder() = default;
    /// Does the same as creating a new finder with these arguments, but reuses the memory.
    void Restart(const Vector3& position, const Vector3& desiredDirection, float radius, float range);

    /// Blocks the directions in which the agent would touch another agent with this position and radius.
    void AddNeighbour(const Vector3& position, float radius);
    /// Blocks all directions within `halfAngle` radians of `direction`. Does nothing if `direction` is zero.
    void BlockCone(const Vector3& direction, float halfAngle);

    /// Returns the unblocked direction that is closest to the desired direction, as a unit vector. If two directions
    /// are equally close, returns the one to the right. Null if all directions are blocked, or if the desired direction
    /// is zero.
    std::optional<Vector3> FreeDirection() const;

private:
    /// A range of blocked directions: its centre and half its width, in radians. 0 is the desired direction, and
    /// positive angles are to its right.
    struct Arc {
        float middle, half;
    };

    /// Returns the smallest rotation to the right (if `side` is 1) or left (-1) that leads to a free direction. Null if
    /// there is none within 180 degrees.
    std::optional<float> FreeTurn(float side) const;

    Vector3 mPosition, mAhead, mRight;
    float mRadius = 0, mRange = 0;
    std::vector<Arc> mBlocked;
};

}  // namespace Quillory
