#pragma once

#include <cstdint>

namespace Quillory {

/// A wave that needs a warning and hasn't started yet.
struct GroupTimeConfig {
    /// ID of the wave's table row.
    int32_t m_kGroupActorTblId = 0;
    /// Start time of the wave, in milliseconds on the logic clock.
    int32_t m_kGroupBornLogicTime = 0;
};

}  // namespace Quillory
