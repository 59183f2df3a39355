#include "core/tasks/LoadingTask.h"

#include "core/managers/Manager.h"
#include "core/tasks/CoroutineManager.h"

namespace Quillory {

namespace {

Routine InTheNextFrame(Delegate<void()> task) {
    co_await NextFrame{};
    task();
}

Routine LastWait() {
    co_await Seconds{0.1f};
}

}  // namespace

LoadingTask::LoadingTask() : TaskSystem(Manager::Get<CoroutineManager>()) {}

void LoadingTask::AddTask(const OwnedDelegate<void()>& task, const OwnedDelegate<void()>& finish) {
    if (task) TaskSystem::AddTask(InTheNextFrame(task), finish);
}

void LoadingTask::AddTask(Routine task, const OwnedDelegate<void()>& finish) {
    if (task) TaskSystem::AddTask(std::move(task), finish);
}

void LoadingTask::Run(const OwnedDelegate<void()>& finish) {
    TaskSystem::AddTask(LastWait(), finish);
    TaskSystem::Run();
}

}  // namespace Quillory
