#pragma once

#include "engine/math/Curve.h"
#include "engine/math/Gradient.h"
#include "engine/render/Renderer.h"

namespace Quillory {

/// Base class for ribbons that connect a series of points. A ribbon always faces the camera.
class RibbonRenderer : public Renderer {
public:
    /// Width of the ribbon, in metres.
    float width = 0.1f;
    /// Multiplier for `width` from the first point (0) to the last (1). Without keys, the width is constant.
    Curve widthCurve;
    /// Colour from the first point (0) to the last (1). Without keys, the ribbon is white.
    Gradient colors;

    FIELDS_AND_BASE(RibbonRenderer, Renderer, width, widthCurve, colors)

    float WidthAt(float part) const { return width * (widthCurve.Keys().empty() ? 1 : widthCurve.Evaluate(part)); }

    virtual size_t PointCount() const = 0;
    virtual Vector3 WorldPoint(size_t index) const = 0;
    Bounds WorldBounds() const override;

protected:
    RibbonRenderer() { shadowCastingMode = ShadowCastingMode::Off; }
};

/// A ribbon along the points in `positions`.
class LineRenderer final : public RibbonRenderer {
public:
    std::vector<Vector3> positions;
    bool useWorldSpace = true;
    /// Whether the line returns to the first point.
    bool loop = false;

    FIELDS_AND_BASE(LineRenderer, RibbonRenderer, positions, useWorldSpace, loop)

    size_t PointCount() const override { return positions.size() + (loop && positions.size() > 2); }
    Vector3 WorldPoint(size_t index) const override;
};

/// A ribbon along the recent path of its object. Point 0 is the newest.
class TrailRenderer final : public RibbonRenderer {
public:
    /// Scaled seconds until a point disappears.
    float time = 1;
    float minVertexDistance = 0.1f;
    bool emitting = true;

    FIELDS_AND_BASE(TrailRenderer, RibbonRenderer, time, minVertexDistance, emitting)

    void Clear() { mPoints.clear(); }
    /// While `emitting` is true, the object's current position counts as the first point of the trail.
    size_t PointCount() const override { return mPoints.size() + HasHead(); }
    Vector3 WorldPoint(size_t index) const override;

protected:
    void LateUpdate() override;
    void OnDisable() override;

private:
    struct Point {
        Vector3 position;
        double since;
    };

    bool HasHead() const {
        return emitting && !mPoints.empty() && mPoints.back().position != GetTransform().Position();
    }

    /// The recorded points, oldest first.
    std::vector<Point> mPoints;
};

}  // namespace Quillory
