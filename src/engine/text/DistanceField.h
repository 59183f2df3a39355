#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

namespace Quillory {

/// Calculates images that say how far each texel is from the outline of a shape, such as a letter.
class DistanceField {
public:
    /// How far the field extends on either side of the outline, in texels.
    static constexpr int kSpread = 8;
    /// How many times wider and higher than the field the drawing of the shape must be. An odd number.
    static constexpr int kDetail = 3;

    /// Paints a field of the given size into rows of `stride` bytes, top row first: 128 on the outline, higher values
    /// inside. `drawing` says how much of each pixel the shape covers, from 0 to 255. The shape must be at least
    /// `kSpread` texels away from the borders.
    static void Paint(std::span<const uint8_t> drawing, int width, int height, uint8_t* corner, size_t stride);
};

}  // namespace Quillory
