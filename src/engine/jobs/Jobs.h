#pragma once

#include <functional>
#include <span>

#include "engine/base/Delegate.h"
#include "engine/jobs/Job.h"

namespace Quillory {

/// Runs pure work on the worker threads. What a job writes belongs to it until the job is completed, and no two calls
/// of the work may write the same element: then every run gives the same result.
class Jobs {
public:
    /// Starts once the other job is done.
    static JobHandle Schedule(const Delegate<void()>& work, const JobHandle& after = {});

    /// Calls `work(i)` for every i below `count`, `batch` of them in a row on one thread.
    template <class Work>
    static JobHandle ScheduleParallel(size_t count, size_t batch, Work work, const JobHandle& after = {}) {
        const auto range = [work = std::move(work)](size_t from, size_t to) {
            for (size_t i = from; i < to; ++i) work(i);
        };
        return ScheduleRanges(count, batch, range, after);
    }

    /// Calls `work(from, to)` for each batch. With a bound method as its work it takes no new memory.
    static JobHandle ScheduleRanges(size_t count, size_t batch, const Delegate<void(size_t, size_t)>& work,
                                    const JobHandle& after = {});

    /// Like `ScheduleParallel`, and waits; the caller's thread helps.
    template <class Work>
    static void ParallelFor(size_t count, size_t batch, Work&& work) {
        ScheduleParallel(count, batch, std::ref(work)).Complete();
    }

    /// Done when all of them are.
    static JobHandle Join(std::span<const JobHandle> jobs);

    /// Without threads a job runs inside its scheduling, so that a run repeats exactly.
    static void UseThreads(bool use);
};

}  // namespace Quillory
