#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

/// When the local player gets other skills. `Quillory_ECS_UI_ChangeSkillLockState` tells the same when one of them is
/// locked or free again.
struct SkillChangeEvent {
    GameEntity* player = nullptr;
    int32_t playerIndex = 0;

    EVENT_RECORD(Quillory_ECS_UI_SkillChange, (player, eParam), (playerIndex, iParam))
};

}  // namespace Quillory
