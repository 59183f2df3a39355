#pragma once

#include "engine/scene/Routine.h"

namespace Quillory {

/// Keeps a routine waiting until it is done: `co_await UntilDone(task)`. Nothing in the game uses it: the states of the
/// update wait for what they download themselves.
class DownLoadTask final : public RoutineStep {
public:
    bool isDone() const { return _isDone; }
    bool Done() override { return _isDone; }

    bool _isDone = false;
};

}  // namespace Quillory
