#pragma once

#include <cstdint>

namespace Quillory {

/// The buff whose time the weapon panel shows when it opens; -1 for none.
struct WeaponModel {
    int32_t mBuffId = -1;
    /// The end of that buff, in milliseconds of the server's clock.
    int64_t mEndTime = -1;
};

}  // namespace Quillory
