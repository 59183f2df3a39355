#pragma once

#include <deque>

#include "engine/scene/Component.h"

namespace Quillory {

/// Steps that run one after another: each starts when the one before it has ended. The list stops when it is destroyed.
class TaskSystem : public Tracked {
public:
    /// Makes an empty list, whose routines run on `runner`.
    explicit TaskSystem(Component* runner);
    TaskSystem(const TaskSystem&) = delete;
    ~TaskSystem();

    /// Adds a step; `finish` runs when the step has ended, before the next one starts.
    void AddTask(const OwnedDelegate<void()>& task, const OwnedDelegate<void()>& finish = {});
    void AddTask(Routine task, const OwnedDelegate<void()>& finish = {});
    /// Adds a step that ends when somebody calls the returned callback.
    Delegate<void()> AddNotifyTask(const OwnedDelegate<void()>& task);

    /// Starts the next step, also beside one that is still in progress. A list that has run empty waits for the next
    /// `Run`.
    void Run();
    /// Stops the list: neither the rest of the current step nor its `finish` runs. The steps that wait stay.
    void Stop();
    /// Drops the steps that wait.
    void Clear();
    /// How many steps wait, without the current one.
    int32_t Count() const { return static_cast<int32_t>(_tasks.size()); }

private:
    class ITask;
    class SyncTask;
    class ASyncTask;

    Delegate<void()> ThenGoOn(const OwnedDelegate<void()>& finish);
    void AutoRun();

    std::deque<std::shared_ptr<ITask>> _tasks;
    bool _running = false;
    Ref<Component> _runner;
    std::shared_ptr<ITask> current;
};

}  // namespace Quillory
