#pragma once

#include <optional>
#include <vector>

#include "engine/math/Vector.h"

namespace Quillory {

/// Finds the level direction nearest to an agent's wish in which no neighbour stands. The order in which it learns of
/// them plays no part. It touches nothing else, so that jobs may use one each.
class Sonar {
public:
    /// `range` is how far it looks, from the agent's centre to a neighbour's edge.
    Sonar(const Vector3& position, const Vector3& wish, float radius, float range);
    Sonar() = default;
    /// For the next agent, in the memory that it has.
    void Restart(const Vector3& position, const Vector3& wish, float radius, float range);

    void AddNeighbour(const Vector3& position, float radius);
    /// Blocks so many radians to each side of the direction; nothing when that has no length.
    void BlockCone(const Vector3& direction, float halfAngle);

    /// Of length 1; of two equally near the one to the right. None when all are blocked, and without a wish.
    std::optional<Vector3> FreeDirection() const;

private:
    /// In radians to the right of the wish.
    struct Arc {
        float middle, half;
    };

    /// The least turn to the right (1) or left (-1) that leads out of all arcs; none within a half turn.
    std::optional<float> FreeTurn(float side) const;

    Vector3 mPosition, mAhead, mRight;
    float mRadius = 0, mRange = 0;
    std::vector<Arc> mBlocked;
};

}  // namespace Quillory
