#include "battle/pve/orbs/CollectableItemJobs.h"

#include <algorithm>

#include "battle/pve/orbs/SplineJobHelpers.h"

namespace Quillory {

void ItemInitMotionPathJob::Execute(ItemJobData& item) const {
    const Vector3 from = item.position, to = PlayerPos + Vector3::Up() * shape.targetHeight;
    const Vector3 middle = Lerp(from, to, shape.midWayLerp) + Vector3::Up() * shape.midWayHeight;
    // These are the control points that `ComputeSmoothControlPoints` would calculate for three knots.
    const Vector3 bend = middle + (to - from) / 6;
    item.wayPoints = {from, middle, to};
    item.control1 = {(from + middle * 2 - bend) / 2, bend};
    item.control2 = {middle * 2 - bend, (to + bend) / 2};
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
