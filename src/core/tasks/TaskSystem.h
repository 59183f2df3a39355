#pragma once

#include <deque>

#include "engine/scene/Component.h"

namespace Quillory {

/// A list of steps that run one after another. Destroying the list stops the current step.
class TaskSystem : public Tracked {
public:
    /// Creates an empty list. `runner` runs its coroutines.
    explicit TaskSystem(Component* runner);
    TaskSystem(const TaskSystem&) = delete;
    ~TaskSystem();

    /// Adds a step. `finish` is called when the step has ended, before the next one starts.
    void AddTask(const OwnedDelegate<void()>& task, const OwnedDelegate<void()>& finish = {});
    void AddTask(Routine task, const OwnedDelegate<void()>& finish = {});
    /// Adds a step that ends when the returned callback is called.
    Delegate<void()> AddNotifyTask(const OwnedDelegate<void()>& task);

    /// Starts the next step, even if another one is still in progress. Steps that are added after the list has become
    /// empty wait for the next `Run`.
    void Run();
    /// Stops the current step, without calling its `finish`. The waiting steps stay in the list.
    void Stop();
    /// Removes the waiting steps.
    void Clear();
    /// Number of waiting steps, excluding the current one.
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
