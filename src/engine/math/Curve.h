#pragma once

#include <cstddef>
#include <initializer_list>
#include <vector>

namespace Quillory {

/// A point on a curve, with the slopes before and after the point. An infinite slope creates a step.
struct Keyframe {
    float time = 0;
    float value = 0;
    float inTangent = 0;
    float outTangent = 0;

    bool operator==(const Keyframe&) const = default;
};

/// A value that changes over time, with cubic interpolation between keys. The value is constant before the first key
/// and after the last one. A curve without keys is always 0.
class Curve {
public:
    Curve() = default;
    Curve(std::initializer_list<Keyframe> keys);

    float Evaluate(float time) const;

    /// Sorted by time.
    const std::vector<Keyframe>& Keys() const { return mKeys; }
    float EndTime() const { return mKeys.empty() ? 0 : mKeys.back().time; }

    /// Returns the index of the new key. If the key isn't finite, or there is already a key at that time, returns -1
    /// and changes nothing.
    int AddKey(const Keyframe& key);
    /// Adds a key, and smooths the tangents of this key and its two neighbours.
    int AddKey(float time, float value);
    void Clear() { mKeys.clear(); }
    /// Sets both tangents to the average slope of the two segments next to the key.
    void SmoothTangents(size_t index);

    bool operator==(const Curve&) const = default;

private:
    std::vector<Keyframe> mKeys;
};

}  // namespace Quillory
