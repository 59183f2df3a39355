#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

/// Raised when the local player's skills have changed. `Quillory_ECS_UI_ChangeSkillLockState` has the same values and
/// is raised when a skill has been locked or unlocked.
struct SkillChangeEvent {
    GameEntity* player = nullptr;
    int32_t playerIndex = 0;

    EVENT_RECORD(Quillory_ECS_UI_SkillChange, (player, eParam), (playerIndex, iParam))
};

}  // namespace Quillory
