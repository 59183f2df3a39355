#pragma once

#include <array>
#include <span>

#include "engine/math/Vector.h"

namespace Quillory {

/// Returns the horizontal distance.
inline float HorizontalDistance(const Vector3& a, const Vector3& b) {
    return Vector2{a.x - b.x, a.z - b.z}.Length();
}

/// Flight parameters for dropped items with a `CollectableItemAuthoring`. `midWayLerp`: position of the path's middle
/// point, as a fraction of the distance. `midWayHeight`: how far that point is raised. `targetHeight`: height above the
/// player at which the item arrives. `motionTime`: 1.5 times the duration of the flight.
struct ItemMotionParams {
    float midWayLerp = 0, midWayHeight = 0, targetHeight = 0, motionTime = 0;
};

/// Data of one item. Each job handles one item, independently of the others.
struct ItemJobData {
    Vector3 position;
    /// Seconds since the item started to fly.
    float elapsedTime = 0;
    std::array<Vector3, 3> wayPoints;
    std::array<Vector3, 2> control1, control2;
    /// For an item on the ground: whether the player can reach it. For a flying item: whether it has arrived.
    bool hit = false;
};

struct ItemCollisionCheckJob {
    Vector3 PlayerPos;
    float PickUpDistance = 0;

    void Execute(ItemJobData& item) const { item.hit = HorizontalDistance(item.position, PlayerPos) < PickUpDistance; }
};

/// Calculates the path from the item's current position.
struct ItemInitMotionPathJob {
    ItemMotionParams shape;
    Vector3 PlayerPos;

    void Execute(ItemJobData& item) const;
};

struct MoveOnPathJob {
    float MotionTime = 0;
    /// The end of the path: the player's position, raised by `targetHeight`.
    Vector3 PlayerPos;

    void Execute(ItemJobData& item) const;
};

}  // namespace Quillory
