#pragma once

#include <cstdint>

namespace Quillory {

/// The buff whose remaining time the weapon panel shows when it opens.
struct WeaponModel {
    /// ID of the buff; -1 if there is none.
    int32_t mBuffId = -1;
    /// End of the buff (server time in milliseconds).
    int64_t mEndTime = -1;
};

}  // namespace Quillory
