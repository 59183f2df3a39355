#pragma once

#include <cstdint>
#include <memory>

namespace Quillory {

/// How long a job may run before the game waits for it: until the end of the frame (`Temp`), for a few frames
/// (`TempJob`), or without a limit (`Persistent`).
enum class Allocator { Temp = 2, TempJob = 3, Persistent = 4 };

/// Work that runs in parallel with the game.
class Job {
public:
    virtual ~Job() = default;

    /// Returns whether the work has finished, without waiting.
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
    /// Returns whether the job has finished, without waiting. Always returns false in the frame in which the job was
    /// scheduled, unless `Complete` was called. This way, the game's behaviour depends less on the speed of threads.
    bool IsCompleted() const;
    /// Waits until the job has finished.
    void Complete() const;
    bool operator==(const JobHandle&) const = default;

    const std::shared_ptr<Job>& Get() const { return mJob; }

private:
    std::shared_ptr<Job> mJob;
};

}  // namespace Quillory
