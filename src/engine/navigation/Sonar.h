#pragma once

#include <optional>
#include <vector>

#include "engine/math/Vector.h"

namespace Quillory {

/// Finds the horizontal direction that is closest to an agent's desired one and not blocked by a neighbour. The order
/// in which neighbours are added doesn't matter. Shares no state, so each job can use its own instance.
class Sonar {
public:
    /// `wish` is the desired direction. Neighbours whose edge is more than `range` away from the agent's centre are
    /// ignored.
    Sonar(const Vector3& position, const Vector3& wish, float radius, float range);
    Sonar() = default;
    /// Starts over for another agent, reusing the memory.
    void Restart(const Vector3& position, const Vector3& wish, float radius, float range);

    void AddNeighbour(const Vector3& position, float radius);
    /// Blocks `halfAngle` radians to each side of `direction`. Does nothing if `direction` is zero.
    void BlockCone(const Vector3& direction, float halfAngle);

    /// Returns a unit vector. If two directions are equally close, returns the one to the right. Null if all directions
    /// are blocked, or if there is no desired direction.
    std::optional<Vector3> FreeDirection() const;

private:
    /// In radians to the right of the desired direction.
    struct Arc {
        float middle, half;
    };

    /// Returns the smallest turn to the right (`side` is 1) or left (-1) that leads out of all arcs. Null if there is
    /// none within 180 degrees.
    std::optional<float> FreeTurn(float side) const;

    Vector3 mPosition, mAhead, mRight;
    float mRadius = 0, mRange = 0;
    std::vector<Arc> mBlocked;
};

}  // namespace Quillory
