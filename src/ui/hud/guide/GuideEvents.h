#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

/// Told when a step of the tutorial begins.
struct SwitchIngameGuideStepEvent {
    /// The step that ends as the new one begins; -1 for none.
    int32_t ended = 0;
    int32_t begun = 0;

    EVENT_RECORD(Quillory_ECS_UI_SwitchIngameGuideStep, (ended, iParam), (begun, iParam2))
};

}  // namespace Quillory
