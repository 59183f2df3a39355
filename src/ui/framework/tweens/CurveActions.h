#pragma once

#include <vector>

#include "ui/framework/tweens/CCAction.h"

namespace Quillory {

/// The control points of a Bézier curve; those in two dimensions have z 0.
class BezierConfig {
public:
    /// A curve whose control point is the middle, or 1 above it.
    BezierConfig(Vector2 start, Vector2 end, bool raised);
    BezierConfig(Vector2 start, Vector2 end, Vector2 control);
    BezierConfig(const Vector3& start, const Vector3& end, const Vector3& control) : mPoints{start, control, end} {}
    /// A curve through several points. The last one counts twice, so that the move slows to a stop.
    explicit BezierConfig(std::vector<Vector3> points);
    explicit BezierConfig(const std::vector<Vector2>& points);

    /// The point at `t`, from 0 to 1; none without points.
    std::optional<Vector3> At(float t);

private:
    std::vector<Vector3> mPoints;
    std::vector<Vector3> mLevel;
};

/// Moves the world position along a curve.
class CCBezier final : public CCAction {
public:
    CCBezier(float duration, BezierConfig config) : CCAction(duration), Config(std::move(config)) {}
    static std::shared_ptr<CCBezier> Create(float duration, BezierConfig config);

private:
    void OnUpdate(float ratio) override;

    BezierConfig Config;
};

/// Moves the anchored position along a curve.
class CCUIBezier final : public CCAction {
public:
    CCUIBezier(float duration, BezierConfig config) : CCAction(duration), Config(std::move(config)) {}
    static std::shared_ptr<CCUIBezier> Create(float duration, BezierConfig config);

private:
    void OnUpdate(float ratio) override;

    BezierConfig Config;
};

}  // namespace Quillory
