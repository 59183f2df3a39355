#pragma once

#include <array>
#include <span>

#include "engine/math/Vector.h"

namespace Quillory {

/// The distance in metres, seen from above.
inline float LevelDistance(const Vector3& a, const Vector3& b) {
    return Vector2{a.x - b.x, a.z - b.z}.Length();
}

/// How the items of the jobs fly: through a point at the part `midWayLerp` of the way, raised by `midWayHeight`, to
/// `targetHeight` above the player. They are there after two thirds of `motionTime`.
struct ItemMotionParams {
    float midWayLerp = 0, midWayHeight = 0, targetHeight = 0, motionTime = 0;
};

/// One item in the jobs, of which each works on its own.
struct ItemJobData {
    Vector3 position;
    /// Seconds of the item's flight so far.
    float elapsedTime = 0;
    std::array<Vector3, 3> wayPoints;
    std::array<Vector3, 2> control1, control2;
    /// Whether the item is in the player's reach, or has arrived.
    bool hit = false;
};

struct ItemCollisionCheckJob {
    Vector3 PlayerPos;
    float PickUpDistance = 0;

    void Execute(ItemJobData& item) const { item.hit = LevelDistance(item.position, PlayerPos) < PickUpDistance; }
};

/// Plans the way from where the item is.
struct ItemInitMotionPathJob {
    ItemMotionParams shape;
    Vector3 PlayerPos;

    void Execute(ItemJobData& item) const;
};

struct MoveOnPathJob {
    float MotionTime = 0;
    /// Where the player is, at the end of the way.
    Vector3 PlayerPos;

    void Execute(ItemJobData& item) const;
};

}  // namespace Quillory
