#pragma once

#include <cstdint>
#include <memory>

namespace Quillory {

/// How long the buffers of a job last, which bounds how long the job may run.
enum class Allocator { Temp = 2, TempJob = 3, Persistent = 4 };

/// Work beside the game.
class Job {
public:
    virtual ~Job() = default;

    /// Never waits.
    virtual bool Done() const = 0;
    virtual void Wait() = 0;

protected:
    Job();

private:
    friend class JobHandle;

    uint64_t mFrame;
    bool mCompleted = false;
};

/// A scheduled job; the empty handle counts as finished. Main thread only.
class JobHandle {
public:
    JobHandle() = default;
    explicit JobHandle(std::shared_ptr<Job> job) : mJob(std::move(job)) {}

    explicit operator bool() const { return mJob != nullptr; }
    /// Never waits. True from the next frame on at the earliest, so that a run depends less on the speed of threads.
    bool IsCompleted() const;
    /// Waits for the end of the job.
    void Complete() const;
    bool operator==(const JobHandle&) const = default;

    const std::shared_ptr<Job>& Get() const { return mJob; }

private:
    std::shared_ptr<Job> mJob;
};

}  // namespace Quillory
