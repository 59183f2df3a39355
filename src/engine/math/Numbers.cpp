#include "engine/math/Numbers.h"

#include <cmath>
#include <limits>

namespace Quillory {

namespace {

template <class Integer>
Integer Saturate(double value) {
    using Limits = std::numeric_limits<Integer>;
    if (std::isnan(value)) return 0;
    if (value <= static_cast<double>(Limits::min())) return Limits::min();
    if (value >= static_cast<double>(Limits::max())) return Limits::max();
    return static_cast<Integer>(value);
}

}  // namespace

int32_t ToInt(double value) {
    return Saturate<int32_t>(value);
}

int64_t ToLong(double value) {
    return Saturate<int64_t>(value);
}

double RoundHalfEven(double value) {
    return std::nearbyint(value);
}

}  // namespace Quillory
