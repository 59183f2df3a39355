#pragma once

#include <array>
#include <bit>

#include "core/lua/binding/ScriptType.h"
#include "engine/math/Quaternion.h"

namespace Quillory {

/// Describes how scripts represent a vector or colour: as a table with one field per component. `letters` contains the
/// names of the fields, such as "xyz", and `type` is the name of the table's metatable.
struct ScriptRecord {
    const char* type;
    const char* letters;

    void Push(ScriptStack stack, const float* values) const;
    Fit Fits(ScriptStack stack, int position) const;
    /// Reads the fields into `values`. Throws `Error` if one of them is not a number. A colour without "a" is opaque.
    void Read(ScriptStack stack, int position, float* values) const;
};

template <class T>
struct ScriptRecordType {
    using Values = std::array<float, sizeof(T) / sizeof(float)>;

    static void Push(ScriptStack stack, const T& value) {
        const auto values = std::bit_cast<Values>(value);
        ScriptType<T>::kRecord.Push(stack, values.data());
    }
    static Fit Fits(ScriptStack stack, int position) { return ScriptType<T>::kRecord.Fits(stack, position); }
    static T Read(ScriptStack stack, int position) {
        Values values;
        ScriptType<T>::kRecord.Read(stack, position, values.data());
        return std::bit_cast<T>(values);
    }
};

template <>
struct ScriptType<Vector2> : ScriptRecordType<Vector2> {
    static constexpr ScriptRecord kRecord{"Vector2", "xy"};
};
template <>
struct ScriptType<Vector3> : ScriptRecordType<Vector3> {
    static constexpr ScriptRecord kRecord{"Vector3", "xyz"};
};
template <>
struct ScriptType<Vector4> : ScriptRecordType<Vector4> {
    static constexpr ScriptRecord kRecord{"Vector4", "xyzw"};
};
template <>
struct ScriptType<Quaternion> : ScriptRecordType<Quaternion> {
    static constexpr ScriptRecord kRecord{"Quaternion", "xyzw"};
};
template <>
struct ScriptType<Color> : ScriptRecordType<Color> {
    static constexpr ScriptRecord kRecord{"Color", "rgba"};
};

}  // namespace Quillory
