#pragma once

#include "engine/shapes/Shape.h"

namespace Quillory {

/// What widths in pixels need to know of a camera.
struct ShapeView {
    Vector3 eye;
    Vector3 forward = Vector3::Forward();
    bool orthographic = true;
    /// The size of a pixel in the world; with perspective, at a depth of 1.
    float pixel = 1;
    /// In pixels.
    float shorterSide = 100;

    float PixelAt(const Vector3& point) const;
    Vector3 SightTo(const Vector3& point) const { return orthographic ? forward : (point - eye).Normalized(); }
};

/// Shapes as coloured triangles. Each edge fades out over one pixel, so that it is smooth without multisampling.
class ShapeTriangles {
public:
    std::vector<Vector3> positions;
    std::vector<Color> colors;
    std::vector<uint32_t> indices;

    void Clear();
    /// `matrix` stands in for the shape's own. What is not finite or has no size gives nothing.
    void Add(const Shape& shape, std::span<const Vector3> points, const Matrix4x4& matrix, const ShapeView& view);
};

}  // namespace Quillory
