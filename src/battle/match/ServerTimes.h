#pragma once

#include <algorithm>
#include <cstdint>

namespace Quillory {

/// Limits a time in milliseconds from a message, so that adding up a few of them can't overflow.
constexpr int64_t BoundedTime(int64_t milliseconds) {
    constexpr int64_t kMaxTime = int64_t{1} << 56;
    return std::clamp(milliseconds, -kMaxTime, kMaxTime);
}

}  // namespace Quillory
