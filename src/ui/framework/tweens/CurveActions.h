#pragma once

#include <vector>

#include "ui/framework/tweens/CCAction.h"

namespace Quillory {

/// The control points of a Bézier curve. For two-dimensional points, z is 0.
class BezierConfig {
public:
    /// Places the control point halfway between start and end or, if `raised` is true, one unit higher.
    BezierConfig(Vector2 start, Vector2 end, bool raised);
    BezierConfig(Vector2 start, Vector2 end, Vector2 control);
    BezierConfig(const Vector3& start, const Vector3& end, const Vector3& control) : mPoints{start, control, end} {}
    /// A curve with any number of control points. The last one is used twice, so that the movement slows down at the
    /// end.
    explicit BezierConfig(std::vector<Vector3> points);
    explicit BezierConfig(const std::vector<Vector2>& points);

    /// Returns the point at `t`, from 0 to 1. Empty if there are no control points.
    std::optional<Vector3> At(float t);

private:
    std::vector<Vector3> mPoints;
    std::vector<Vector3> mScratchPoints;
};

/// Moves the target's world position along a curve.
class CCBezier final : public CCAction {
public:
    CCBezier(float duration, BezierConfig config) : CCAction(duration), Config(std::move(config)) {}
    static std::shared_ptr<CCBezier> Create(float duration, BezierConfig config);

private:
    void OnUpdate(float ratio) override;

    BezierConfig Config;
};

/// Moves the target's anchored position along a curve.
class CCUIBezier final : public CCAction {
public:
    CCUIBezier(float duration, BezierConfig config) : CCAction(duration), Config(std::move(config)) {}
    static std::shared_ptr<CCUIBezier> Create(float duration, BezierConfig config);

private:
    void OnUpdate(float ratio) override;

    BezierConfig Config;
};

}  // namespace Quillory
