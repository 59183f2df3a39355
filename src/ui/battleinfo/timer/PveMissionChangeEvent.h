#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

/// Told when a wave of a defence begins, or more of its target is reached.
struct PveMissionChangeEvent {
    int32_t reached = 0, target = 0;

    EVENT_RECORD(Quillory_ECS_UI_PveMissionChange, (reached, iParam), (target, iParam2))
};

}  // namespace Quillory
