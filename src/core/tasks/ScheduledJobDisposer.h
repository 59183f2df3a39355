#pragma once

#include "core/tasks/ScheduledJobCoWrapper.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// Checks every frame which of the awaited jobs have finished, and completes them. Aborted jobs are completed too.
class ScheduledJobDisposer final : public Component {
public:
    /// Adds a job. Creates the disposer if there is none.
    static void Register(std::shared_ptr<IScheduledJobWrapper> request);
    static void Abort(const IScheduledJobWrapper& request);

protected:
    void Awake() override;
    void Update() override;
    void OnDestroy() override;
};

}  // namespace Quillory
