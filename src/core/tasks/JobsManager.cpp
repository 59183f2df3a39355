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

void JobsManager::InsertJobsSchedule(std::unique_ptr<JobHandleData> data) {
    if (!data) return;
    switch (data->allocator) {
        case Allocator::Temp: return datas_Temp.push_back(std::move(data));
        case Allocator::TempJob: data->retain = 4; return datas_TempJob.push_back(std::move(data));
        case Allocator::Persistent: data->retain = -1; return datas_TempJob.push_back(std::move(data));
    }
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

void JobsManager::CompleteOthers(size_t count, bool all) {
    for (size_t i = count; i-- > 0;) {
        if (i >= datas_TempJob.size() || !datas_TempJob[i]) continue;
        JobHandleData& data = *datas_TempJob[i];
        const bool due = all || data.handle.IsCompleted() || (data.retain > 0 && --data.retain == 0);
        if (due) Complete(std::move(datas_TempJob[i]));
    }
    std::erase(datas_TempJob, nullptr);
}

void JobsManager::LateUpdate() {
    const size_t count = datas_TempJob.size();
    CompleteTemp();
    CompleteOthers(count, false);
}

void JobsManager::Terminate() {
    constexpr int kRounds = 1000;
    for (int round = 0; !datas_Temp.empty() || !datas_TempJob.empty(); ++round) {
        if (round == kRounds) return Debug::LogError("Completed jobs keep starting new ones");
        CompleteTemp();
        CompleteOthers(datas_TempJob.size(), true);
    }
}

}  // namespace Quillory
