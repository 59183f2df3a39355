#include "core/tasks/TaskSystem.h"

namespace Quillory {

/// The caller of `Run` must keep the task alive until `Run` returns.
class TaskSystem::ITask {
public:
    explicit ITask(const Delegate<void()>& finish) : _finish(finish) {}
    virtual ~ITask() = default;

    virtual void Run() = 0;
    virtual void Stop() { mStopped = true; }

protected:
    /// Called when the task has ended. Notifies the `TaskSystem`, which then runs the next task.
    void Finish() {
        if (!mStopped) _finish();
    }

    bool mStopped = false;

private:
    Delegate<void()> _finish;
};

class TaskSystem::SyncTask final : public ITask {
public:
    SyncTask(const OwnedDelegate<void()>& task, const Delegate<void()>& finish) : ITask(finish), _task(task) {}

    void Run() override {
        _task();
        Finish();
    }

private:
    Delegate<void()> _task;
};

class TaskSystem::ASyncTask final : public ITask, public std::enable_shared_from_this<ASyncTask> {
public:
    ASyncTask(Routine task, const Ref<Component>& owner, const Delegate<void()>& finish)
        : ITask(finish), _task(std::move(task)), _owner(owner) {}

    void Run() override { mWrapper = _owner->StartCoroutine(Wait(shared_from_this())); }

    void Stop() override {
        ITask::Stop();
        if (!_owner) return;
        _owner->StopCoroutine(mRoutine);
        _owner->StopCoroutine(mWrapper);
    }

private:
    /// Runs the task's coroutine, and calls `Finish` when it has ended. This needs a second coroutine, because the only
    /// way to notice the end of a coroutine is to wait for it.
    static Routine Wait(std::shared_ptr<ASyncTask> task) {
        // This already runs the coroutine until its first wait.
        task->mRoutine = task->_owner->StartCoroutine(std::move(task->_task));
        if (task->mStopped) {
            // The coroutine has stopped the `TaskSystem`. `Stop` couldn't end the coroutine, because `mRoutine` wasn't
            // set yet, so call it again: it always ends both coroutines.
            task->Stop();
        } else {
            co_await task->mRoutine;
        }
        task->Finish();  // Does nothing if the task was stopped.
    }

    Routine _task;
    Ref<Component> _owner;
    /// The task's coroutine.
    RoutineHandle mRoutine;
    /// The coroutine of `Wait`.
    RoutineHandle mWrapper;
};

namespace {

Routine NotifyTask(Delegate<void()> task, std::shared_ptr<bool> end) {
    task();
    while (!*end) co_await NextFrame{};
}

}  // namespace

TaskSystem::TaskSystem(Component* runner) : _runner(runner) {}

TaskSystem::~TaskSystem() {
    Stop();
}

void TaskSystem::AddTask(const OwnedDelegate<void()>& task, const OwnedDelegate<void()>& finish) {
    _tasks.push_back(std::make_shared<SyncTask>(task, ThenRunNext(finish)));
}

void TaskSystem::AddTask(Routine task, const OwnedDelegate<void()>& finish) {
    _tasks.push_back(std::make_shared<ASyncTask>(std::move(task), _runner, ThenRunNext(finish)));
}

Delegate<void()> TaskSystem::AddNotifyTask(const OwnedDelegate<void()>& task) {
    const auto end = std::make_shared<bool>(false);
    AddTask(NotifyTask(task, end));
    return [end] { *end = true; };
}

Delegate<void()> TaskSystem::ThenRunNext(const OwnedDelegate<void()>& finish) {
    return [list = Ref<TaskSystem>(this), finish] {
        finish();
        if (list) list->AutoRun();
    };
}

void TaskSystem::Run() {
    _running = true;
    AutoRun();
}

void TaskSystem::AutoRun() {
    if (!_running || _tasks.empty()) return;
    const std::shared_ptr<ITask> task = _tasks.front();
    _tasks.pop_front();
    current = task;
    task->Run();
}

void TaskSystem::Stop() {
    _running = false;
    if (current) current->Stop();
}

void TaskSystem::Clear() {
    _tasks.clear();
}

}  // namespace Quillory
