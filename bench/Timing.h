#pragma once

#include <chrono>

namespace Quillory {

/// Calls `work` the given number of times. Returns the duration of the fastest call in seconds, because other programs
/// disturbed that call the least.
template <class Work>
double SecondsOf(Work&& work, int rounds = 1) {
    double best = 1e9;
    for (int round = 0; round < rounds; ++round) {
        const auto start = std::chrono::steady_clock::now();
        work();
        best = std::min(best, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
    return best;
}

}  // namespace Quillory
