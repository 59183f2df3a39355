#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

/// Raised when a wave of a defence mission starts, and when its progress changes.
struct PveMissionChangeEvent {
    int32_t progress = 0, target = 0;

    EVENT_RECORD(Quillory_ECS_UI_PveMissionChange, (progress, iParam), (target, iParam2))
};

}  // namespace Quillory
