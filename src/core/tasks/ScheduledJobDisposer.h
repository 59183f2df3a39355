#pragma once

#include "core/tasks/ScheduledJobCoWrapper.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// Completes jobs for `ScheduledJobCoWrapper`. Every frame, checks whether they have finished. Also completes jobs that
/// no coroutine is waiting for any more.
class ScheduledJobDisposer final : public Component {
public:
    /// Adds a job to complete. Creates the `ScheduledJobDisposer` if it doesn't exist.
    static void Register(std::shared_ptr<IScheduledJobWrapper> request);
    static void Abort(const IScheduledJobWrapper& request);

protected:
    void Awake() override;
    void Update() override;
    void OnDestroy() override;
};

}  // namespace Quillory
