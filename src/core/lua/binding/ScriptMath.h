#pragma once

#include <array>
#include <bit>

#include "core/lua/binding/ScriptType.h"
#include "engine/math/Quaternion.h"

namespace Quillory {

/// Describes how scripts represent a vector or colour: as a table with one field per component. `letters` contains the
/// names of the fields, such as "xyz", and `type` is the name of the table's metatable.
struct ScriptVectorLayout {
    const char* type;
    const char* letters;

    void Push(ScriptStack stack, const float* values) const;
    Fit Fits(ScriptStack stack, int position) const;
    /// Reads the fields into `values`. Throws `Error` if one of them is not a number. A colour without "a" is opaque.
    void Read(ScriptStack stack, int position, float* values) const;
};

template <class T>
struct ScriptVectorType {
    using Values = std::array<float, sizeof(T) / sizeof(float)>;

    static void Push(ScriptStack stack, const T& value) {
        const auto values = std::bit_cast<Values>(value);
        ScriptType<T>::kLayout.Push(stack, values.data());
    }
    static Fit Fits(ScriptStack stack, int position) { return ScriptType<T>::kLayout.Fits(stack, position); }
    static T Read(ScriptStack stack, int position) {
        Values values;
        ScriptType<T>::kLayout.Read(stack, position, values.data());
        return std::bit_cast<T>(values);
    }
};

template <>
struct ScriptType<Vector2> : ScriptVectorType<Vector2> {
    static constexpr ScriptVectorLayout kLayout{"Vector2", "xy"};
};
template <>
struct ScriptType<Vector3> : ScriptVectorType<Vector3> {
    static constexpr ScriptVectorLayout kLayout{"Vector3", "xyz"};
};
template <>
struct ScriptType<Vector4> : ScriptVectorType<Vector4> {
    static constexpr ScriptVectorLayout kLayout{"Vector4", "xyzw"};
};
template <>
struct ScriptType<Quaternion> : ScriptVectorType<Quaternion> {
    static constexpr ScriptVectorLayout kLayout{"Quaternion", "xyzw"};
};
template <>
struct ScriptType<Color> : ScriptVectorType<Color> {
    static constexpr ScriptVectorLayout kLayout{"Color", "rgba"};
};

}  // namespace Quillory
