#pragma once

#include "engine/jobs/Job.h"
#include "engine/scene/Routine.h"

namespace Quillory {

/// Waits for a job without blocking.
class IScheduledJobWrapper {
public:
    virtual ~IScheduledJobWrapper() = default;

    virtual const JobHandle& GetJobHandle() const = 0;
    virtual void Complete() = 0;
    virtual void Abort() = 0;
};

/// Lets a coroutine wait for a job: `co_await wrapper->Schedule(handle)`. The coroutine also continues if the job is
/// aborted, so check `IsCompleted` before reading results. Create the wrapper with `std::make_shared`; it can be
/// reused. Not used by the game, whose systems complete their jobs in the same frame.
class ScheduledJobCoWrapper : public AsyncOperation,
                              public IScheduledJobWrapper,
                              public std::enable_shared_from_this<ScheduledJobCoWrapper> {
public:
    enum class MutableState : int32_t { Mutable, InFlight, Completed, Aborted };

    UntilDone Schedule(const JobHandle& handle);
    bool IsCompleted() const { return state == MutableState::Completed; }
    /// Prepares the wrapper for the next job. If a job is still running, it continues, but the coroutine no longer
    /// waits for it.
    virtual void Clear();

    bool Done() override { return state != MutableState::InFlight; }
    const JobHandle& GetJobHandle() const override { return jobHandle; }
    void Complete() override;
    void Abort() override { state = MutableState::Aborted; }

private:
    JobHandle jobHandle;
    MutableState state = MutableState::Mutable;
};

}  // namespace Quillory
