#pragma once

#include "core/tasks/TaskSystem.h"

namespace Quillory {

/// The steps of a loading screen, which run on the `CoroutineManager`. Each function is called one frame after the
/// previous step, so that the screen is drawn in between.
class LoadingTask final : public TaskSystem {
public:
    LoadingTask();

    /// Adds a step. If `task` is empty, no step is added and `finish` is never called.
    void AddTask(const OwnedDelegate<void()>& task, const OwnedDelegate<void()>& finish = {});
    void AddTask(Routine task, const OwnedDelegate<void()>& finish = {});

    /// Starts the steps. `finish` is called 0.1 s after the last step.
    void Run(const OwnedDelegate<void()>& finish = {});
};

}  // namespace Quillory
