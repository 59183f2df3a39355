#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

/// Raised when the number of dropped items that an actor carries has changed.
struct DropEntityInfoEvent {
    int32_t actorIndex = 0;
    GameEntity* actor = nullptr;
    int32_t count = 0;

    EVENT_RECORD(Quillory_ECS_UI_DropEntityInfo, (actorIndex, iParam), (actor, eParam), (count, iParam2))
};

/// Raised when the local player starts or stops picking up an item.
struct PartsOnPickEvent {
    int32_t itemIndex = 0;
    bool isPicking = false;

    EVENT_RECORD(Quillory_ECS_UI_PartsOnPick, (itemIndex, iParam), (isPicking, bParam))
};

}  // namespace Quillory
