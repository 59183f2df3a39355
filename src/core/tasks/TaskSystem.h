#pragma once

#include <deque>

#include "engine/scene/Component.h"

namespace Quillory {

/// Runs tasks one after another. When the `TaskSystem` is destroyed, it stops the current task.
class TaskSystem : public Tracked {
public:
    /// `runner` is the component that runs the coroutines of the tasks.
    explicit TaskSystem(Component* runner);
    TaskSystem(const TaskSystem&) = delete;
    ~TaskSystem();

    /// Adds a task. `finish` is called when the task has ended, before the next one starts.
    void AddTask(const OwnedDelegate<void()>& task, const OwnedDelegate<void()>& finish = {});
    void AddTask(Routine task, const OwnedDelegate<void()>& finish = {});
    /// Adds a task that ends when the returned callback is called.
    Delegate<void()> AddNotifyTask(const OwnedDelegate<void()>& task);

    /// Starts the next task, even if another one is still in progress. After the last task has ended, new tasks wait
    /// for the next `Run`.
    void Run();
    /// Stops the current task, without calling its `finish`. The waiting tasks are kept.
    void Stop();
    /// Removes the waiting tasks.
    void Clear();
    /// Number of waiting tasks, excluding the current one.
    int32_t Count() const { return static_cast<int32_t>(_tasks.size()); }

private:
    class ITask;
    class SyncTask;
    class ASyncTask;

    Delegate<void()> ThenRunNext(const OwnedDelegate<void()>& finish);
    void AutoRun();

    std::deque<std::shared_ptr<ITask>> _tasks;
    bool _running = false;
    Ref<Component> _runner;
    std::shared_ptr<ITask> current;
};

}  // namespace Quillory
