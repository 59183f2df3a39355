#pragma once

#include <algorithm>
#include <vector>

#include "engine/math/Color.h"

namespace Quillory {

struct GradientKey {
    float time = 0;
    Color color;

    bool operator==(const GradientKey&) const = default;
};

/// A colour that changes over time, with linear interpolation between keys. The colour is constant before the first key
/// and after the last one. A gradient without keys is always white.
struct Gradient {
    /// Sorted by time.
    std::vector<GradientKey> keys;

    Color Evaluate(float time) const {
        if (keys.empty()) return Color::White();
        const auto next = std::find_if(keys.begin(), keys.end(), [&](const auto& key) { return key.time > time; });
        if (next == keys.begin()) return keys.front().color;
        if (next == keys.end()) return keys.back().color;
        return Lerp(next[-1].color, next->color, InverseLerp(next[-1].time, next->time, time));
    }
    bool operator==(const Gradient&) const = default;
};

}  // namespace Quillory
