#include "core/tasks/ScheduledJobDisposer.h"

#include "engine/base/Runtime.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

namespace {

struct AwaitedJobs {
    Ref<ScheduledJobDisposer> instance;
    /// Jobs with a coroutine that waits for them.
    std::vector<std::shared_ptr<IScheduledJobWrapper>> jobList;
    /// Jobs that no coroutine is waiting for any more. They must still be completed.
    std::vector<JobHandle> aborted;

    static AwaitedJobs& Get() { return Runtime::State<AwaitedJobs>(); }

    template <class Test>
    void AbortAll(Test&& test) {
        std::erase_if(jobList, [&](const std::shared_ptr<IScheduledJobWrapper>& request) {
            if (!test(*request)) return false;
            request->Abort();
            aborted.push_back(request->GetJobHandle());
            return true;
        });
    }
};

}  // namespace

void ScheduledJobDisposer::Register(std::shared_ptr<IScheduledJobWrapper> request) {
    AwaitedJobs& jobs = AwaitedJobs::Get();
    jobs.jobList.push_back(std::move(request));
    if (!jobs.instance) SceneObject::Create("ScheduledJobDisposer").AddComponent<ScheduledJobDisposer>();
}

void ScheduledJobDisposer::Abort(const IScheduledJobWrapper& request) {
    AwaitedJobs::Get().AbortAll([&](const IScheduledJobWrapper& waiting) { return &waiting == &request; });
}

void ScheduledJobDisposer::Awake() {
    AwaitedJobs::Get().instance = this;
    Object().DontDestroyOnLoad();
}

void ScheduledJobDisposer::Update() {
    // Complete the jobs that have finished. The coroutines that wait for them then continue.
    AwaitedJobs& jobs = AwaitedJobs::Get();
    std::erase_if(jobs.jobList, [](const std::shared_ptr<IScheduledJobWrapper>& request) {
        if (!request->GetJobHandle().IsCompleted()) return false;
        request->Complete();
        return true;
    });
    std::erase_if(jobs.aborted, [](const JobHandle& handle) {
        if (!handle.IsCompleted()) return false;
        handle.Complete();
        return true;
    });
}

void ScheduledJobDisposer::OnDestroy() {
    AwaitedJobs::Get().AbortAll([](const IScheduledJobWrapper&) { return true; });
}

}  // namespace Quillory
