#pragma once

#include <functional>
#include <span>

#include "engine/base/Delegate.h"
#include "engine/jobs/Job.h"

namespace Quillory {

/// Runs functions on worker threads. Until a job is completed, nothing else may access the data that the job writes,
/// and no two calls may write the same element. Results then don't depend on the timing of threads.
class Jobs {
public:
    /// Runs `work` as soon as the job `after` has finished: on a worker thread, or on a thread that waits for the job.
    static JobHandle Schedule(const Delegate<void()>& work, const JobHandle& after = {});

    /// Calls `work(i)` for every i below `count`. Threads take `batch` consecutive indices at a time.
    template <class Work>
    static JobHandle ScheduleParallel(size_t count, size_t batch, Work work, const JobHandle& after = {}) {
        const auto range = [work = std::move(work)](size_t from, size_t to) {
            for (size_t i = from; i < to; ++i) work(i);
        };
        return ScheduleRanges(count, batch, range, after);
    }

    /// Calls `work(from, to)` for each batch of indices. If `work` is a bound method, this allocates no memory as long
    /// as the pool still has memory from earlier jobs.
    static JobHandle ScheduleRanges(size_t count, size_t batch, const Delegate<void(size_t, size_t)>& work,
                                    const JobHandle& after = {});

    /// Calls `work(i)` for every i below `count` on several threads, and waits until all calls have finished. The
    /// calling thread does part of the work.
    template <class Work>
    static void ParallelFor(size_t count, size_t batch, Work&& work) {
        ScheduleParallel(count, batch, std::ref(work)).Complete();
    }

    /// Returns a handle that is completed when all the given jobs are completed.
    static JobHandle Join(std::span<const JobHandle> jobs);

    /// If `use` is false, each job runs immediately when it is scheduled, so that runs are exactly repeatable.
    static void UseThreads(bool use);
};

}  // namespace Quillory
