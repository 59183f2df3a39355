#pragma once

#include <cstdint>

namespace Quillory {

/// The angles of the pies over drop points, in slots that their shader reads. Unknown slots take no value.
class DropEntityRefreshManager {
public:
    static constexpr int32_t MAX_DROPENTITY_VALUE = 128;
    /// Shared by backgrounds, and by pies for which none is free.
    static constexpr int32_t DEFAULT_DROPENTITYVALUE_INDEX = 127;

    /// Once a run, since markers keep their slots in their pool.
    static void InitDropEntityRefreshArrary();
    /// Into the global arrays "_AngleValue", "_UVXMidValue" and "_UVYMidValue".
    static void SetDropEntityShaderValue();

    /// The next free one after the last, with an angle of 0.
    static int32_t GetDropEntityValidIndex();
    static void RecoverIndex(int32_t index);

    /// In degrees; and the middle of its picture in the atlas.
    static void SetValue(int32_t index, float angle);
    static void SetMidValue(int32_t index, float x, float y);
};

}  // namespace Quillory
