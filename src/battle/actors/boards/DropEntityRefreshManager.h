#pragma once

#include <cstdint>

namespace Quillory {

/// The angles of the pies over drop points, in slots that their shader reads. Unknown slots take no value.
class DropEntityRefreshManager {
public:
    static constexpr int32_t MAX_DROPENTITY_VALUE = 128;
    /// The slot shared by backgrounds, and by pies for which none is free.
    static constexpr int32_t DEFAULT_DROPENTITYVALUE_INDEX = 127;

    /// Frees all slots; once a run, since markers keep their slots in their pool.
    static void InitDropEntityRefreshArrary();
    /// Writes the slots into the global arrays "_AngleValue", "_UVXMidValue" and "_UVYMidValue".
    static void SetDropEntityShaderValue();

    /// Takes the next free slot after the last, with an angle of 0.
    static int32_t GetDropEntityValidIndex();
    static void RecoverIndex(int32_t index);

    /// Sets a pie's angle in degrees, and the middle of its picture in the atlas.
    static void SetValue(int32_t index, float angle);
    static void SetMidValue(int32_t index, float x, float y);
};

}  // namespace Quillory
