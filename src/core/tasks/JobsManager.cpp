#include "core/tasks/JobsManager.h"

#include "engine/base/CallGuarded.h"
#include "engine/base/Debug.h"

namespace Quillory {

std::unique_ptr<JobHandleData> JobsManager::GetJobHandleData() {
    if (stackCatch.empty()) return std::make_unique<JobHandleData>();
    auto data = std::move(stackCatch.back());
    stackCatch.pop_back();
    return data;
}

// Decides how long the job may run before `LateUpdate` waits for it: not beyond this frame (`Temp`), for a few frames
// (`TempJob`), or without a limit (`Persistent`).
void JobsManager::InsertJobsSchedule(std::unique_ptr<JobHandleData> data) {
    constexpr int32_t kMaxFrames = 4;
    constexpr int32_t kNoLimit = -1;
    if (!data) return;
    switch (data->allocator) {
        case Allocator::Temp:
            // `LateUpdate` waits for all jobs in this list in the same frame.
            datas_Temp.push_back(std::move(data));
            return;
        case Allocator::TempJob:
            data->retain = kMaxFrames;
            datas_TempJob.push_back(std::move(data));
            return;
        case Allocator::Persistent:
            data->retain = kNoLimit;
            datas_TempJob.push_back(std::move(data));
            return;
    }
    // The allocator is invalid. Wait for the job now, so that its callback is called in any case.
    Complete(std::move(data));
}

void JobsManager::Complete(std::unique_ptr<JobHandleData> data) {
    data->handle.Complete();
    CallGuarded(typeid(JobHandleData), "back", [&] { data->back(*data); });
    *data = {};
    stackCatch.push_back(std::move(data));
}

// In the functions below, a callback may insert jobs or terminate the manager. Inserted jobs wait for the next pass.

void JobsManager::CompleteTemp() {
    const size_t count = datas_Temp.size();
    for (size_t i = 0; i < std::min(count, datas_Temp.size()); ++i) {
        if (datas_Temp[i]) Complete(std::move(datas_Temp[i]));
    }
    std::erase(datas_Temp, nullptr);
}

bool JobsManager::IsDue(JobHandleData& data) {
    if (data.handle.IsCompleted()) return true;
    const bool hasLimit = data.retain > 0;
    if (!hasLimit) return false;
    --data.retain;
    return data.retain == 0;
}

void JobsManager::CompleteTempJobs(size_t count, Which which) {
    for (size_t i = count; i-- > 0;) {
        if (i >= datas_TempJob.size() || !datas_TempJob[i]) continue;
        const bool isDue = which == Which::All || IsDue(*datas_TempJob[i]);
        if (isDue) Complete(std::move(datas_TempJob[i]));
    }
    std::erase(datas_TempJob, nullptr);
}

void JobsManager::LateUpdate() {
    // Count the jobs first: callbacks in `CompleteTemp` may insert new ones, which wait for the next frame.
    const size_t count = datas_TempJob.size();
    CompleteTemp();
    CompleteTempJobs(count, Which::Due);
}

void JobsManager::Terminate() {
    constexpr int kRounds = 1000;
    for (int round = 0; !datas_Temp.empty() || !datas_TempJob.empty(); ++round) {
        if (round == kRounds) return Debug::LogError("Completed jobs keep starting new ones");
        CompleteTemp();
        CompleteTempJobs(datas_TempJob.size(), Which::All);
    }
}

}  // namespace Quillory
