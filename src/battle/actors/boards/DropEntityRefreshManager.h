#pragma once

#include <cstdint>

namespace Quillory {

/// Manages the circular countdowns that show when the next items drop. A shader draws them, and reads their angles from
/// arrays in which each countdown reserves an index. For an invalid index, setters do nothing.
class DropEntityRefreshManager {
public:
    static constexpr int32_t MAX_DROPENTITY_VALUE = 128;
    /// Array index that is used by the backgrounds of all countdowns, and by countdowns for which no other index was
    /// free.
    static constexpr int32_t DEFAULT_DROPENTITYVALUE_INDEX = 127;

    /// Releases all indices. Only call this before the first battle. Later, pooled countdowns still use their indices.
    static void InitDropEntityRefreshArrary();
    /// Copies the angles of all countdowns, and the centres of their images, to the shader's global arrays
    /// "_AngleValue", "_UVXMidValue" and "_UVYMidValue".
    static void SetDropEntityShaderValue();

    /// Reserves an array index for a countdown, and sets its angle to 0. Returns `DEFAULT_DROPENTITYVALUE_INDEX` if all
    /// indices are in use.
    static int32_t GetDropEntityValidIndex();
    static void RecoverIndex(int32_t index);

    /// Sets the elapsed part of a countdown, from 0 to 360 degrees.
    static void SetValue(int32_t index, float angle);
    /// Sets the centre of the countdown's image in the texture atlas.
    static void SetMidValue(int32_t index, float x, float y);
};

}  // namespace Quillory
