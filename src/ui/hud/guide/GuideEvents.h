#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

/// Raised when a step of the tutorial starts.
struct SwitchIngameGuideStepEvent {
    /// The previously active step; -1 if there was none.
    int32_t ended = 0;
    int32_t begun = 0;

    EVENT_RECORD(Quillory_ECS_UI_SwitchIngameGuideStep, (ended, iParam), (begun, iParam2))
};

}  // namespace Quillory
