#pragma once

#include "engine/scene/Routine.h"

namespace Quillory {

/// A task that a coroutine can wait for: `co_await UntilDone(task)`. Unused: the update states wait for their downloads
/// directly.
class DownLoadTask final : public AsyncOperation {
public:
    bool isDone() const { return _isDone; }
    bool Done() override { return _isDone; }

    bool _isDone = false;
};

}  // namespace Quillory
