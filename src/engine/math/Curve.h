#pragma once

#include <cstddef>
#include <initializer_list>
#include <vector>

namespace Quillory {

/// A point of a curve, with the slopes before and after it. An infinite slope makes a step.
struct Keyframe {
    float time = 0;
    float value = 0;
    float inTangent = 0;
    float outTangent = 0;

    bool operator==(const Keyframe&) const = default;
};

/// A value over time, with cubic interpolation between the keys. Before the first key and after the last one, it stays
/// constant. Without keys, it is 0.
class Curve {
public:
    Curve() = default;
    Curve(std::initializer_list<Keyframe> keys);

    float Evaluate(float time) const;

    /// Sorted by time.
    const std::vector<Keyframe>& Keys() const { return mKeys; }
    float EndTime() const { return mKeys.empty() ? 0 : mKeys.back().time; }

    /// Returns the key's index. If there is already a key at that time, or the key isn't finite, returns -1 and changes
    /// nothing.
    int AddKey(const Keyframe& key);
    /// Adds a key, and smooths the tangents of the key and its two neighbours.
    int AddKey(float time, float value);
    void Clear() { mKeys.clear(); }
    /// Sets both tangents to the mean of the slopes to the neighbouring keys.
    void SmoothTangents(size_t index);

    bool operator==(const Curve&) const = default;

private:
    std::vector<Keyframe> mKeys;
};

}  // namespace Quillory
