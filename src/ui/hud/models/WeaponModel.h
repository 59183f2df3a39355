#pragma once

#include <cstdint>

namespace Quillory {

/// The buff shown in the weapon panel when it opens.
struct WeaponModel {
    /// ID of the buff; -1 if there is none.
    int32_t mBuffId = -1;
    /// End of the buff (server time in milliseconds).
    int64_t mEndTime = -1;
};

}  // namespace Quillory
