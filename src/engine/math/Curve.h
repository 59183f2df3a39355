#pragma once

#include <cstddef>
#include <initializer_list>
#include <vector>

namespace Quillory {

/// One point of a curve, with the slopes at which the curve arrives and leaves. An infinite slope makes a step.
struct Keyframe {
    float time = 0;
    float value = 0;
    float inTangent = 0;
    float outTangent = 0;

    bool operator==(const Keyframe&) const = default;
};

/// A value over time, cubic between its keys. The first and the last value hold beyond the ends; without keys it is 0.
class Curve {
public:
    Curve() = default;
    Curve(std::initializer_list<Keyframe> keys);

    float Evaluate(float time) const;

    /// In the order of their times.
    const std::vector<Keyframe>& Keys() const { return mKeys; }
    /// The time of the last key.
    float EndTime() const { return mKeys.empty() ? 0 : mKeys.back().time; }

    /// Gives the key's index; -1, and no change, when there is a key at that time or the key is no number.
    int AddKey(const Keyframe& key);
    /// The same, and smooths the new key and its two neighbours.
    int AddKey(float time, float value);
    void Clear() { mKeys.clear(); }
    /// Both tangents become the mean of the slopes to the neighbouring keys.
    void SmoothTangents(size_t index);

    bool operator==(const Curve&) const = default;

private:
    std::vector<Keyframe> mKeys;
};

}  // namespace Quillory
