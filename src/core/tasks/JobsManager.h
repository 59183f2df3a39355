#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

#include "core/managers/IManager.h"
#include "engine/jobs/Job.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// A scheduled job and who wants to hear of its end.
struct JobHandleData {
    JobHandle handle;
    Delegate<void(JobHandleData&)> back;
    Allocator allocator = Allocator::Temp;
    /// Late passes left until the job is waited for; -1 for ever.
    int32_t retain = 0;
};

/// Completes jobs late in the frame: those with `Temp` buffers in the same frame, those with `TempJob` buffers when
/// they have finished but at the fourth pass at the latest, `Persistent` ones only when they have finished.
class JobsManager final : public Component, public IManager {
public:
    bool Init() override { return true; }
    /// Completes everything, so that no job outlives what it works on.
    void Terminate() override;

    /// An empty record to fill and insert.
    std::unique_ptr<JobHandleData> GetJobHandleData();
    void InsertJobsSchedule(std::unique_ptr<JobHandleData> data);

protected:
    void LateUpdate() override;
    void OnDestroy() override { Terminate(); }

private:
    using Records = std::vector<std::unique_ptr<JobHandleData>>;

    void Complete(std::unique_ptr<JobHandleData> data);
    void CompleteTemp();
    void CompleteOthers(size_t count, bool all);

    Records datas_Temp;
    Records datas_TempJob;
    Records stackCatch;
};

}  // namespace Quillory
