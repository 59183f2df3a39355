/*
 * Evaluates Bézier curves of any degree and moves a target along them. Both actions pass their
 * progress ratio to `BezierConfig::At` and write the point they get back, one as the world
 * position, the other as the anchored position. The constructors for 2D points convert them and
 * delegate to the 3D ones.
 */
#include "ui/framework/tweens/CurveActions.h"

#include "engine/ui/RectTransform.h"

namespace Quillory {

namespace {

Vector3 ToVector3(Vector2 point) {
    return {point.x, point.y, 0};
}

std::vector<Vector3> ToVector3(const std::vector<Vector2>& points) {
    std::vector<Vector3> placed;
    for (const Vector2 point : points) placed.push_back(ToVector3(point));
    return placed;
}

}  // namespace

// The curve rises only half as far as its control point. From (0, 0) to (4, 2), the raised control
// point is (2, 2), and the curve passes through (2, 1.5) at t = 0.5.
BezierConfig::BezierConfig(Vector2 start, Vector2 end, bool raised)
    : BezierConfig(start, end, (start + end) * 0.5f + Vector2{0, raised ? 1.0f : 0.0f}) {}

BezierConfig::BezierConfig(Vector2 start, Vector2 end, Vector2 control)
    : BezierConfig(ToVector3(start), ToVector3(end), ToVector3(control)) {}

BezierConfig::BezierConfig(std::vector<Vector3> points) : mPoints(std::move(points)) {
    // `back()` needs at least one element, so an empty list stays empty and `At` returns nothing
    // for it.
    if (!mPoints.empty()) mPoints.push_back(Vector3(mPoints.back()));
}

BezierConfig::BezierConfig(const std::vector<Vector2>& points) : BezierConfig(ToVector3(points)) {}

std::optional<Vector3> BezierConfig::At(float t) {
    if (mPoints.empty()) return std::nullopt;
    // De Casteljau's algorithm: each pass blends neighbouring points and drops the last one, until
    // one is left. For x values 0, 10, 10 and t = 0.5, the passes give 5, 10 and then 7.5. The
    // blending overwrites its input, so it works on a copy.
    for (mScratchPoints = mPoints; mScratchPoints.size() > 1; mScratchPoints.pop_back()) {
        for (size_t i = 0; i + 1 < mScratchPoints.size(); ++i)
            mScratchPoints[i] = mScratchPoints[i] * (1 - t) + mScratchPoints[i + 1] * t;
    }
    return mScratchPoints.front();
}

std::shared_ptr<CCBezier> CCBezier::Create(float duration, BezierConfig config) {
    return std::make_shared<CCBezier>(duration, std::move(config));
}

void CCBezier::OnUpdate(float ratio) {
    if (const auto point = Config.At(ratio)) Target().SetPosition(*point);
}

std::shared_ptr<CCUIBezier> CCUIBezier::Create(float duration, BezierConfig config) {
    return std::make_shared<CCUIBezier>(duration, std::move(config));
}

void CCUIBezier::OnUpdate(float ratio) {
    RectTransform* rect = RectTransform::Of(Target());
    // Without a `RectTransform`, the target isn't moved.
    if (const auto point = Config.At(ratio); point && rect) rect->SetAnchoredPosition({point->x, point->y});
}

}  // namespace Quillory
