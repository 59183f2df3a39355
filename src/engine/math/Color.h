/*
 * Does colour arithmetic on floats, and converts between floats and bytes. The operators treat
 * alpha like the other channels and don't clamp, so the negative differences that `Lerp` needs
 * stay intact. Values are forced into 0..1 when `Color32::Of` turns them into bytes.
 */
#pragma once

#include <cstdint>

#include "engine/math/Numbers.h"

namespace Quillory {

/// Red, green, blue and alpha, from 0 to 1.
struct Color {
    float r = 0, g = 0, b = 0, a = 1;

    static constexpr Color White() { return {1, 1, 1, 1}; }
    static constexpr Color Black() { return {0, 0, 0, 1}; }
    static constexpr Color Clear() { return {0, 0, 0, 0}; }

    Color operator+(const Color& c) const { return {r + c.r, g + c.g, b + c.b, a + c.a}; }
    Color operator-(const Color& c) const { return {r - c.r, g - c.g, b - c.b, a - c.a}; }
    Color operator*(const Color& c) const { return {r * c.r, g * c.g, b * c.b, a * c.a}; }
    Color operator*(float scale) const { return {r * scale, g * scale, b * scale, a * scale}; }
    bool operator==(const Color&) const = default;

    Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
};

/// `part` is clamped to 0..1.
inline Color Lerp(const Color& from, const Color& to, float part) {
    return from + (to - from) * Clamp01(part);
}

/// A colour with one byte per channel.
struct Color32 {
    uint8_t r = 0, g = 0, b = 0, a = 255;

    /// Rounds each channel to the nearest byte.
    static Color32 Of(const Color& color) {
        // The cast truncates, so adding 0.5 makes it round: 0.5 gives 127.5, then 128. Clamping
        // first limits the sum to 255.5, which still fits a byte, and turns NaN into 0.
        const auto byte = [](float value) { return static_cast<uint8_t>(Clamp01(value) * 255 + 0.5f); };
        return {byte(color.r), byte(color.g), byte(color.b), byte(color.a)};
    }
    Color ToColor() const { return {r / 255.0f, g / 255.0f, b / 255.0f, a / 255.0f}; }
    bool operator==(const Color32&) const = default;
};

}  // namespace Quillory
