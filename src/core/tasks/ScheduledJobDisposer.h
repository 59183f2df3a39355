#pragma once

#include "core/tasks/ScheduledJobCoWrapper.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// Looks every frame which awaited jobs have finished, and completes them; aborted ones too, in their own time.
class ScheduledJobDisposer final : public Component {
public:
    /// Adds a job to look after, and makes the disposer if there is none.
    static void Register(std::shared_ptr<IScheduledJobWrapper> request);
    static void Abort(const IScheduledJobWrapper& request);

protected:
    void Awake() override;
    void Update() override;
    void OnDestroy() override;
};

}  // namespace Quillory
