#pragma once

#include <algorithm>
#include <cstdint>

namespace Quillory {

/// Clamps a time received from the server, in milliseconds, so that sums of a few such times can't overflow.
constexpr int64_t BoundedTime(int64_t milliseconds) {
    constexpr int64_t kMaxTime = int64_t{1} << 56;
    return std::clamp(milliseconds, -kMaxTime, kMaxTime);
}

}  // namespace Quillory
