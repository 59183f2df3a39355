#pragma once

#include <string>

#include "engine/math/Bounds.h"
#include "engine/math/Matrix4x4.h"

namespace Quillory {

/// A colour as the screen shows it, and how much the material's team colour tints it.
struct ModelPaint {
    Color color = Color::White();
    float team = 0;
};

/// One shape of a model, at its place.
struct ModelShape {
    /// A ramp rises along z. A tile lies flat, with a joint around it.
    enum class Kind { Box, Ball, Cylinder, Ramp, Tile };

    Kind kind = Kind::Box;
    /// Into the model: it turns, moves and may mirror, but does not scale.
    Matrix4x4 place;
    Vector3 half;
    /// For a tile, the foot is the joint.
    ModelPaint top, foot;
    /// Of its rounded edges.
    float radius = 0;
    /// The width of its top, in that of its foot.
    float taper = 1;
    /// The width of a cylinder's hole, in its own.
    float hole = 0;
    float glow = 0;
    /// How far the corners stray, in its size.
    float rough = 0;
    int segments = 1;
    bool flat = false;
    /// The first level of detail that lacks it; 0 for a shape that is never seen.
    int drop = 0;
    /// Below 0 for none.
    int bone = -1;
    size_t piece = 0;
    /// The layer of its collider; empty for none.
    std::string solid;

    Bounds GetBounds() const {
        const float wide = taper > 1 ? taper : 1;
        return Bounds{{}, {half.x * wide, half.y, half.z * wide}}.Transformed(place);
    }
    /// Half the size at half the height.
    Vector3 MeanHalf() const { return {half.x * (1 + taper) / 2, half.y, half.z * (1 + taper) / 2}; }
};

/// From 0 to 1, and always the same for the same point (to a centimetre) and salt.
float ChanceAt(const Vector3& point, uint32_t salt);

}  // namespace Quillory
