#pragma once

#include "engine/jobs/Job.h"
#include "engine/scene/Routine.h"

namespace Quillory {

/// Somebody who waits for a job without blocking.
class IScheduledJobWrapper {
public:
    virtual ~IScheduledJobWrapper() = default;

    virtual const JobHandle& GetJobHandle() const = 0;
    virtual void Complete() = 0;
    virtual void Abort() = 0;
};

/// Lets a routine wait for a job: `co_await wrapper->Schedule(handle)`. The routine goes on after an abort too, with
/// nothing to read: it asks `IsCompleted`. Made with `std::make_shared` and used again and again.
/// Nothing in the game waits for a job: its systems complete theirs in the same frame.
class ScheduledJobCoWrapper : public RoutineStep,
                              public IScheduledJobWrapper,
                              public std::enable_shared_from_this<ScheduledJobCoWrapper> {
public:
    enum class MutableState : int32_t { Mutable, InFlight, Completed, Aborted };

    UntilDone Schedule(const JobHandle& handle);
    bool IsCompleted() const { return state == MutableState::Completed; }
    /// Readies the wrapper for the next job. One in flight is aborted: it ends by itself, and nobody waits for it.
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
