#pragma once

#include <cstdint>

namespace Quillory {

/// The game's random numbers; the same seed gives the same run.
class Random {
public:
    static void Seed(uint64_t seed);
    /// From `from` up to, but without, `to`; `from` when there is nothing between.
    static int32_t Range(int32_t from, int32_t to);
    /// Both ends included.
    static float Range(float from, float to);
};

}  // namespace Quillory
