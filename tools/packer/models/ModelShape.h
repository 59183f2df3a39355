#pragma once

#include <string>

#include "engine/math/Bounds.h"
#include "engine/math/Matrix4x4.h"

namespace Quillory {

/// A colour as it appears on the screen, and how strongly the material's team colour tints it.
struct ModelPaint {
    Color color = Color::White();
    float team = 0;
};

/// One shape of a model, with its position in the model.
struct ModelShape {
    /// A ramp rises along z. A tile is a horizontal floor tile, including the gap around it.
    enum class Kind { Box, Ball, Cylinder, Ramp, Tile };

    Kind kind = Kind::Box;
    /// Transforms the shape's space to that of the model. Can rotate, move and mirror the shape, but not scale it.
    Matrix4x4 toModel;
    Vector3 half;
    /// Colours of the top and the bottom. For a tile, `bottom` is the colour of the gap around it.
    ModelPaint top, bottom;
    /// Radius of the rounded edges.
    float radius = 0;
    /// Width of the top, relative to the bottom.
    float taper = 1;
    /// Width of the hole in a cylinder, relative to the cylinder.
    float hole = 0;
    float glow = 0;
    /// Maximum random offset of the corners, relative to the shape's size.
    float rough = 0;
    int segments = 1;
    bool flat = false;
    /// The first level of detail in which the shape is left out. 0 if the shape is never drawn.
    int dropLevel = 0;
    /// Index of the bone that the shape is attached to; -1 if there is none.
    int bone = -1;
    size_t piece = 0;
    /// Layer of the collider. Empty if the shape has none.
    std::string colliderLayer;

    Bounds GetBounds() const {
        const float wide = taper > 1 ? taper : 1;
        return Bounds{{}, {half.x * wide, half.y, half.z * wide}}.Transformed(toModel);
    }
    /// Returns half of the shape's size. The width is measured halfway up.
    Vector3 MeanHalf() const { return {half.x * (1 + taper) / 2, half.y, half.z * (1 + taper) / 2}; }
};

/// Returns a pseudo-random number from 0 to 1. It depends only on `salt` and on the point, rounded to a centimetre.
float RandomAt(const Vector3& point, uint32_t salt);

}  // namespace Quillory
