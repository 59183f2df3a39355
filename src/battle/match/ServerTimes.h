#pragma once

#include <algorithm>
#include <cstdint>

namespace Quillory {

/// A time in milliseconds from a message, brought to where sums of a few of them cannot overflow.
constexpr int64_t BoundedTime(int64_t milliseconds) {
    constexpr int64_t kFarthest = int64_t{1} << 56;
    return std::clamp(milliseconds, -kFarthest, kFarthest);
}

}  // namespace Quillory
