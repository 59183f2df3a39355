#pragma once

#include <cstdint>

namespace Quillory {

/// A boss wave that is still to come.
struct GroupTimeConfig {
    /// Its row of the waves.
    int32_t m_kGroupActorTblId = 0;
    /// Milliseconds of the logic clock.
    int32_t m_kGroupBornLogicTime = 0;
};

}  // namespace Quillory
