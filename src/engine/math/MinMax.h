#pragma once

#include "engine/math/Curve.h"
#include "engine/math/Gradient.h"

namespace Quillory {

/// A number, or a range from which a number is chosen. Both may be constant or change over time. Modes without a range
/// use the fields that end in "Max".
struct MinMaxCurve {
    enum class Mode { Constant, Curve, TwoCurves, TwoConstants };

    MinMaxCurve(float constant = 0) : constantMax(constant) {}
    MinMaxCurve(float min, float max) : mode(Mode::TwoConstants), constantMin(min), constantMax(max) {}
    MinMaxCurve(float scale, Curve curve) : mode(Mode::Curve), multiplier(scale), curveMax(std::move(curve)) {}
    MinMaxCurve(float scale, Curve min, Curve max)
        : mode(Mode::TwoCurves), multiplier(scale), curveMin(std::move(min)), curveMax(std::move(max)) {}

    Mode mode = Mode::Constant;
    float constantMin = 0, constantMax = 0;
    /// Factor for the values of the curves. Doesn't apply to constants.
    float multiplier = 1;
    Curve curveMin, curveMax;

    /// Returns the value at the given time. For a range, `blend` selects a value between the lower limit (0) and the
    /// upper limit (1).
    float Evaluate(float time, float blend = 1) const {
        if (mode == Mode::Constant) return constantMax;
        if (mode == Mode::TwoConstants) return Lerp(constantMin, constantMax, blend);
        const float high = curveMax.Evaluate(time);
        return multiplier * (mode == Mode::Curve ? high : Lerp(curveMin.Evaluate(time), high, blend));
    }
    bool operator==(const MinMaxCurve&) const = default;
};

/// A colour, or a range from which a colour is chosen. Both may be constant or change over time. Modes without a range
/// use the fields that end in "Max".
struct MinMaxGradient {
    enum class Mode { Color, Gradient, TwoColors, TwoGradients };

    MinMaxGradient(const Color& color = Color::White()) : colorMax(color) {}
    MinMaxGradient(const Color& min, const Color& max) : mode(Mode::TwoColors), colorMin(min), colorMax(max) {}
    MinMaxGradient(Gradient gradient) : mode(Mode::Gradient), gradientMax(std::move(gradient)) {}
    MinMaxGradient(Gradient min, Gradient max)
        : mode(Mode::TwoGradients), gradientMin(std::move(min)), gradientMax(std::move(max)) {}

    Mode mode = Mode::Color;
    Color colorMin = Color::White(), colorMax = Color::White();
    Gradient gradientMin, gradientMax;

    Color Evaluate(float time, float blend = 1) const {
        if (mode == Mode::Color) return colorMax;
        if (mode == Mode::TwoColors) return Lerp(colorMin, colorMax, blend);
        const Color high = gradientMax.Evaluate(time);
        return mode == Mode::Gradient ? high : Lerp(gradientMin.Evaluate(time), high, blend);
    }
    bool operator==(const MinMaxGradient&) const = default;
};

}  // namespace Quillory
