#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

/// When it changes how many dropped things an actor carries.
struct DropEntityInfoEvent {
    int32_t actorIndex = 0;
    GameEntity* actor = nullptr;
    int32_t count = 0;

    EVENT_RECORD(Quillory_ECS_UI_DropEntityInfo, (actorIndex, iParam), (actor, eParam), (count, iParam2))
};

/// When the local player begins or ends to pick something up.
struct PartsOnPickEvent {
    int32_t itemIndex = 0;
    bool isPicking = false;

    EVENT_RECORD(Quillory_ECS_UI_PartsOnPick, (itemIndex, iParam), (isPicking, bParam))
};

}  // namespace Quillory
