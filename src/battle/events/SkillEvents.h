#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

/// Raised when the skills of the local player have changed. When a skill is locked or unlocked,
/// `Quillory_ECS_UI_ChangeSkillLockState` is raised instead, with the same values.
struct SkillChangeEvent {
    GameEntity* player = nullptr;
    int32_t playerIndex = 0;

    EVENT_RECORD(Quillory_ECS_UI_SkillChange, (player, eParam), (playerIndex, iParam))
};

}  // namespace Quillory
