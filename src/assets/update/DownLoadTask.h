#pragma once

#include "engine/scene/Routine.h"

namespace Quillory {

/// Keeps a routine waiting until it is done: `co_await UntilDone(task)`.
class DownLoadTask final : public RoutineStep {
public:
    bool isDone() const { return _isDone; }
    bool Done() override { return _isDone; }

    bool _isDone = false;
};

}  // namespace Quillory
