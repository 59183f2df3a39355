#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

#include "core/managers/IManager.h"
#include "engine/jobs/Job.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// A scheduled job, and the callback for when it is completed.
struct JobHandleData {
    JobHandle handle;
    Delegate<void(JobHandleData&)> back;
    Allocator allocator = Allocator::Temp;
    /// Number of `LateUpdate` calls after which the job is completed, even if this blocks the main thread; -1 for no
    /// limit.
    int32_t retain = 0;
};

/// Completes jobs in `LateUpdate`, depending on their allocator: `Temp` jobs in the same frame, `TempJob` jobs once
/// they have finished or in the fourth frame at the latest, and `Persistent` jobs only once they have finished.
class JobsManager final : public Component, public IManager {
public:
    bool Init() override { return true; }
    /// Completes all jobs, so that none outlives the data that it works on.
    void Terminate() override;

    /// Returns an empty `JobHandleData`. Fill it, and pass it to `InsertJobsSchedule`.
    std::unique_ptr<JobHandleData> GetJobHandleData();
    void InsertJobsSchedule(std::unique_ptr<JobHandleData> data);

protected:
    void LateUpdate() override;
    void OnDestroy() override { Terminate(); }

private:
    using JobList = std::vector<std::unique_ptr<JobHandleData>>;

    /// Waits for a job and calls its callback.
    void Complete(std::unique_ptr<JobHandleData> data);
    /// Completes all jobs in `datas_Temp`.
    void CompleteTemp();
    enum class Which { Due, All };
    /// Completes the first `count` jobs in `datas_TempJob`: all of them, or only those that have finished or have
    /// reached their frame limit.
    void CompleteTempJobs(size_t count, Which which);
    /// Whether the job has finished or reached its frame limit. Must be called once per frame, because it counts the
    /// frames.
    static bool IsDue(JobHandleData& data);

    /// `Temp` jobs.
    JobList datas_Temp;
    /// `TempJob` and `Persistent` jobs.
    JobList datas_TempJob;
    /// Empty `JobHandleData` objects for reuse.
    JobList stackCatch;
};

}  // namespace Quillory
