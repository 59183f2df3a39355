#pragma once

#include <cstdint>
#include <memory>

namespace Quillory {

/// Lifetime of a job's buffers, which limits how long the job may run.
enum class Allocator { Temp = 2, TempJob = 3, Persistent = 4 };

/// Work that runs in parallel with the game.
class Job {
public:
    virtual ~Job() = default;

    /// Returns whether the work has finished. Never waits.
    virtual bool Done() const = 0;
    virtual void Wait() = 0;

protected:
    Job();

private:
    friend class JobHandle;

    uint64_t mFrame;
    bool mCompleted = false;
};

/// A scheduled job. An empty handle counts as completed. Use handles only on the main thread.
class JobHandle {
public:
    JobHandle() = default;
    explicit JobHandle(std::shared_ptr<Job> job) : mJob(std::move(job)) {}

    explicit operator bool() const { return mJob != nullptr; }
    /// Returns whether the job has finished, without waiting. Unless `Complete` was called, this is false for the rest
    /// of the frame in which the job was scheduled, so that runs depend less on the speed of threads.
    bool IsCompleted() const;
    /// Waits until the job has finished.
    void Complete() const;
    bool operator==(const JobHandle&) const = default;

    const std::shared_ptr<Job>& Get() const { return mJob; }

private:
    std::shared_ptr<Job> mJob;
};

}  // namespace Quillory
