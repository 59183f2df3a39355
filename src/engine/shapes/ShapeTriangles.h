#pragma once

#include "engine/shapes/Shape.h"

namespace Quillory {

/// The properties of a camera that are needed to convert between pixels and metres.
struct ShapeView {
    Vector3 eye;
    Vector3 forward = Vector3::Forward();
    bool orthographic = true;
    /// Size of a pixel in the world. With a perspective camera, this is the size at a distance of 1 m.
    float pixel = 1;
    /// Shorter side of the screen, in pixels.
    float shorterSide = 100;

    float PixelAt(const Vector3& point) const;
    Vector3 DirectionTo(const Vector3& point) const { return orthographic ? forward : (point - eye).Normalized(); }
};

/// Converts shapes to coloured triangles. Each edge fades out over one pixel, so that it is smooth without
/// multisampling.
class ShapeTriangles {
public:
    std::vector<Vector3> positions;
    std::vector<Color> colors;
    std::vector<uint32_t> indices;

    void Clear();
    /// Adds the triangles of a shape, using `matrix` instead of `shape.matrix`. Adds nothing if the shape has no size,
    /// or infinite or NaN coordinates.
    void Add(const Shape& shape, std::span<const Vector3> points, const Matrix4x4& matrix, const ShapeView& view);
};

}  // namespace Quillory
