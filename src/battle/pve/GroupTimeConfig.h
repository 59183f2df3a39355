#pragma once

#include <cstdint>

namespace Quillory {

/// A boss wave that is still to come.
struct GroupTimeConfig {
    /// The wave's row.
    int32_t m_kGroupActorTblId = 0;
    /// When the wave comes, in milliseconds of the logic clock.
    int32_t m_kGroupBornLogicTime = 0;
};

}  // namespace Quillory
