#include "engine/math/Curve.h"

#include <algorithm>
#include <cmath>

namespace Quillory {

Curve::Curve(std::initializer_list<Keyframe> keys) {
    for (const Keyframe& key : keys) AddKey(key);
}

float Curve::Evaluate(float time) const {
    if (mKeys.empty()) return 0;
    // This condition is also true if `time` is NaN.
    if (!(time > mKeys.front().time)) return mKeys.front().value;
    if (time >= mKeys.back().time) return mKeys.back().value;
    const auto next = std::ranges::upper_bound(mKeys, time, {}, &Keyframe::time);
    const Keyframe &from = next[-1], &to = *next;
    const bool isStep = !std::isfinite(from.outTangent) || !std::isfinite(to.inTangent);
    if (isStep) return from.value;

    // Cubic Hermite interpolation: the only cubic polynomial of `t` that has the values and slopes of both keys. `t`
    // runs from 0 to 1, so the slopes are scaled by the length of the segment.
    const float length = to.time - from.time, t = (time - from.time) / length;
    const float rise = to.value - from.value;
    const float startSlope = from.outTangent * length, endSlope = to.inTangent * length;
    const float quadratic = 3 * rise - 2 * startSlope - endSlope, cubic = startSlope + endSlope - 2 * rise;
    return from.value + t * (startSlope + t * (quadratic + t * cubic));
}

int Curve::AddKey(const Keyframe& key) {
    if (!std::isfinite(key.time) || !std::isfinite(key.value)) return -1;
    const auto next = std::ranges::lower_bound(mKeys, key.time, {}, &Keyframe::time);
    if (next != mKeys.end() && next->time == key.time) return -1;
    const auto index = static_cast<int>(next - mKeys.begin());
    mKeys.insert(next, key);
    return index;
}

int Curve::AddKey(float time, float value) {
    const int index = AddKey(Keyframe{time, value});
    if (index < 0) return index;
    // `SmoothTangents` ignores an index behind the last key.
    for (int i = std::max(index - 1, 0); i <= index + 1; ++i) SmoothTangents(i);
    return index;
}

void Curve::SmoothTangents(size_t index) {
    if (index >= mKeys.size() || mKeys.size() < 2) return;
    const auto slopeAfter = [&](size_t i) {
        return (mKeys[i + 1].value - mKeys[i].value) / (mKeys[i + 1].time - mKeys[i].time);
    };
    // The first and the last key have only one neighbouring segment, which then counts twice.
    const float before = slopeAfter(index > 0 ? index - 1 : 0), after = slopeAfter(std::min(index, mKeys.size() - 2));
    mKeys[index].inTangent = mKeys[index].outTangent = (before + after) / 2;
}

}  // namespace Quillory
