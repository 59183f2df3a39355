#include "core/tasks/LoadingTask.h"

#include "core/managers/Manager.h"
#include "core/tasks/CoroutineManager.h"

namespace Quillory {

namespace {

Routine RunInNextFrame(Delegate<void()> task) {
    co_await NextFrame{};
    task();
}

Routine WaitAfterLastStep() {
    co_await Seconds{0.1f};
}

}  // namespace

LoadingTask::LoadingTask() : TaskSystem(Manager::Get<CoroutineManager>()) {}

void LoadingTask::AddTask(const OwnedDelegate<void()>& task, const OwnedDelegate<void()>& finish) {
    if (task) TaskSystem::AddTask(RunInNextFrame(task), finish);
}

void LoadingTask::AddTask(Routine task, const OwnedDelegate<void()>& finish) {
    if (task) TaskSystem::AddTask(std::move(task), finish);
}

void LoadingTask::Run(const OwnedDelegate<void()>& finish) {
    TaskSystem::AddTask(WaitAfterLastStep(), finish);
    TaskSystem::Run();
}

}  // namespace Quillory
