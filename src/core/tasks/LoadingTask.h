#pragma once

#include "core/tasks/TaskSystem.h"

namespace Quillory {

/// The steps of a loading screen, on the `CoroutineManager`. Each action comes one frame after the step before it, so
/// that the screen is drawn in between.
class LoadingTask final : public TaskSystem {
public:
    LoadingTask();

    /// Adds a step. Without a task nothing is added, and `finish` never runs.
    void AddTask(const OwnedDelegate<void()>& task, const OwnedDelegate<void()>& finish = {});
    void AddTask(Routine task, const OwnedDelegate<void()>& finish = {});

    /// Starts the steps; `finish` comes 0.1 s after the last one.
    void Run(const OwnedDelegate<void()>& finish = {});
};

}  // namespace Quillory
