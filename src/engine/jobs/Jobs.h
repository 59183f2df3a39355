#pragma once

#include <functional>
#include <span>

#include "engine/base/Delegate.h"
#include "engine/jobs/Job.h"

namespace Quillory {

/// Runs functions on worker threads. Until a job is completed, nothing else may access the data that it writes, and no
/// two calls may write the same element. This makes the result the same on every run.
class Jobs {
public:
    /// Runs `work` on a worker thread as soon as the job `after` has finished.
    static JobHandle Schedule(const Delegate<void()>& work, const JobHandle& after = {});

    /// Calls `work(i)` for every i below `count`. Threads take `batch` consecutive indices at a time.
    template <class Work>
    static JobHandle ScheduleParallel(size_t count, size_t batch, Work work, const JobHandle& after = {}) {
        const auto range = [work = std::move(work)](size_t from, size_t to) {
            for (size_t i = from; i < to; ++i) work(i);
        };
        return ScheduleRanges(count, batch, range, after);
    }

    /// Calls `work(from, to)` for each batch of indices. If `work` is a bound method, this allocates no memory once
    /// earlier jobs have filled the pool.
    static JobHandle ScheduleRanges(size_t count, size_t batch, const Delegate<void(size_t, size_t)>& work,
                                    const JobHandle& after = {});

    /// Like `ScheduleParallel`, but waits until all calls have finished. The calling thread takes part in the work.
    template <class Work>
    static void ParallelFor(size_t count, size_t batch, Work&& work) {
        ScheduleParallel(count, batch, std::ref(work)).Complete();
    }

    /// Returns a handle that is completed when all the given jobs are.
    static JobHandle Join(std::span<const JobHandle> jobs);

    /// Without threads, a job runs as soon as it is scheduled, so that runs are exactly repeatable.
    static void UseThreads(bool use);
};

}  // namespace Quillory
