#pragma once

#include "engine/math/Curve.h"
#include "engine/math/Gradient.h"
#include "engine/render/Renderer.h"

namespace Quillory {

/// Base of bands through a row of points, which turn their face to the camera.
class RibbonRenderer : public Renderer {
public:
    /// In metres.
    float width = 0.1f;
    /// These two run from 0 at the first point to 1 at the last. Without keys: the full width, white.
    Curve widthCurve;
    Gradient colors;

    FIELDS_AND_BASE(RibbonRenderer, Renderer, width, widthCurve, colors)

    float WidthAt(float part) const { return width * (widthCurve.Keys().empty() ? 1 : widthCurve.Evaluate(part)); }

    virtual size_t PointCount() const = 0;
    virtual Vector3 WorldPoint(size_t index) const = 0;
    Bounds WorldBounds() const override;

protected:
    RibbonRenderer() { shadowCastingMode = ShadowCastingMode::Off; }
};

/// A band through points that code or content sets.
class LineRenderer final : public RibbonRenderer {
public:
    std::vector<Vector3> positions;
    bool useWorldSpace = true;
    /// Back to the first point.
    bool loop = false;

    FIELDS_AND_BASE(LineRenderer, RibbonRenderer, positions, useWorldSpace, loop)

    size_t PointCount() const override { return positions.size() + (loop && positions.size() > 2); }
    Vector3 WorldPoint(size_t index) const override;
};

/// A band along the way that its object has come, the newest point first.
class TrailRenderer final : public RibbonRenderer {
public:
    /// Scaled seconds that a point lasts.
    float time = 1;
    float minVertexDistance = 0.1f;
    bool emitting = true;

    FIELDS_AND_BASE(TrailRenderer, RibbonRenderer, time, minVertexDistance, emitting)

    void Clear() { mPoints.clear(); }
    /// While it emits, the object's own place counts as the first.
    size_t PointCount() const override { return mPoints.size() + HasHead(); }
    Vector3 WorldPoint(size_t index) const override;

protected:
    void LateUpdate() override;
    void OnDisable() override;

private:
    struct Point {
        Vector3 place;
        double since;
    };

    bool HasHead() const { return emitting && !mPoints.empty() && mPoints.back().place != GetTransform().Position(); }

    /// The oldest first.
    std::vector<Point> mPoints;
};

}  // namespace Quillory
