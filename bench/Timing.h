#pragma once

#include <chrono>

namespace Quillory {

/// Calls `work` `rounds` times, and returns the shortest duration in seconds, because that one was least disturbed by
/// other programs.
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
