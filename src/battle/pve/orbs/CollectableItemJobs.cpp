#include "battle/pve/orbs/CollectableItemJobs.h"

#include <algorithm>

#include "battle/pve/orbs/SplineJobHelpers.h"

namespace Quillory {

/// The path consists of two Bézier curves: one from the item to a point in the air, and one from there to the player.
void ItemInitMotionPathJob::Execute(ItemJobData& item) const {
    const Vector3 from = item.position, to = PlayerPos + Vector3::Up() * shape.targetHeight;
    const Vector3 middle = Lerp(from, to, shape.midWayLerp) + Vector3::Up() * shape.midWayHeight;
    item.wayPoints = {from, middle, to};

    // Each curve has two control points, which determine its shape. `control1` contains the first control point of both
    // curves, `control2` the second. This is the result of `ComputeSmoothControlPoints` for these three points,
    // calculated without allocating memory.
    const Vector3 afterMiddle = middle + (to - from) / 6;
    item.control1 = {(from + middle * 2 - afterMiddle) / 2, afterMiddle};
    item.control2 = {middle * 2 - afterMiddle, (to + afterMiddle) / 2};
}

void MoveOnPathJob::Execute(ItemJobData& item) const {
    const float progress = MotionTime == 0 ? 2 : std::clamp(3 * item.elapsedTime / MotionTime, 0.0f, 2.0f);
    const size_t segment = progress < 1 ? 0 : 1;
    item.position =
        SplineJobHelpers::Bezier3(progress - static_cast<float>(segment), item.wayPoints[segment],
                                  item.control1[segment], item.control2[segment], item.wayPoints[segment + 1]);
    item.hit = Distance(item.position, PlayerPos) < 0.5f;
}

}  // namespace Quillory
