/*
 * Computes where the points of lines and trails lie in the world, and bounds around the whole
 * ribbon. The base class reaches the points only through `PointCount` and `WorldPoint`, while a
 * trail records and expires them in `LateUpdate`.
 */
#include "engine/render/LineRenderer.h"

#include "engine/scene/ComponentClass.h"
#include "engine/time/Time.h"

namespace Quillory {

Bounds RibbonRenderer::WorldBounds() const {
    const size_t count = PointCount();
    Bounds bounds{count > 0 ? WorldPoint(0) : GetTransform().Position(), {}};
    float widest = std::abs(WidthAt(0));
    for (size_t i = 1; i < count; ++i) {
        bounds.Encapsulate(WorldPoint(i));
        // The loop runs only for two or more points, so the divisor is at least 1.
        widest = std::max(widest, std::abs(WidthAt(float(i) / (count - 1))));
    }
    bounds.Expand(widest);
    return bounds;
}

Vector3 LineRenderer::WorldPoint(size_t index) const {
    // A closed loop has one extra point: with 4 positions, index 4 wraps to 0.
    const Vector3& point = positions[index % positions.size()];
    return useWorldSpace ? point : GetTransform().TransformPoint(point);
}

Vector3 TrailRenderer::WorldPoint(size_t index) const {
    // With 3 recorded points and a head, index 0 gives 3, which is past the end and means the
    // object's position. Index 1 gives 2, the newest recorded point.
    const size_t fromOldest = PointCount() - 1 - index;
    return fromOldest < mPoints.size() ? mPoints[fromOldest].position : GetTransform().Position();
}

void TrailRenderer::LateUpdate() {
    const double now = Time::Now();
    // Points expire even while the trail isn't emitting.
    std::erase_if(mPoints, [&](const Point& point) { return now - point.since >= time; });
    const Vector3& position = GetTransform().Position();
    if (!emitting || (!mPoints.empty() && Distance(position, mPoints.back().position) <= minVertexDistance)) return;
    mPoints.push_back({position, now});
}

void TrailRenderer::OnDisable() {
    RibbonRenderer::OnDisable();
    // Clear the trail, because a pooled object reappears somewhere else.
    Clear();
}

REGISTER_COMPONENT(LineRenderer)
REGISTER_COMPONENT(TrailRenderer)

}  // namespace Quillory
