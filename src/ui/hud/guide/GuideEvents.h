#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

/// Raised when a step of the tutorial starts.
struct SwitchIngameGuideStepEvent {
    /// -1 if there was none.
    int32_t previousStep = 0;
    int32_t newStep = 0;

    EVENT_RECORD(Quillory_ECS_UI_SwitchIngameGuideStep, (previousStep, iParam), (newStep, iParam2))
};

}  // namespace Quillory
