#pragma once

#include <cstdint>

namespace Quillory {

/// Stores the angles of the circular countdowns that show when the next items drop, in arrays that the shader reads.
/// Each countdown has one element (slot). For an invalid index, setters do nothing.
class DropEntityRefreshManager {
public:
    static constexpr int32_t MAX_DROPENTITY_VALUE = 128;
    /// Slot shared by the backgrounds of all countdowns, and by countdowns for which no slot was free.
    static constexpr int32_t DEFAULT_DROPENTITYVALUE_INDEX = 127;

    /// Frees all slots. Call this only once, when the game starts: markers in the pool keep their slots.
    static void InitDropEntityRefreshArrary();
    /// Copies the values to the shader's global arrays "_AngleValue", "_UVXMidValue" and "_UVYMidValue".
    static void SetDropEntityShaderValue();

    /// Allocates a slot and sets its angle to 0. Returns the shared slot if none is free.
    static int32_t GetDropEntityValidIndex();
    static void RecoverIndex(int32_t index);

    /// Sets the elapsed part of a countdown, from 0 to 360 degrees.
    static void SetValue(int32_t index, float angle);
    /// Sets the centre of the countdown's image in the texture atlas.
    static void SetMidValue(int32_t index, float x, float y);
};

}  // namespace Quillory
