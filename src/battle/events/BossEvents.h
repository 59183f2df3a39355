#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

/// Ahead of a boss. `Quillory_ECS_UI_PVE2GroupWarning` tells the same ahead of a group of monsters, without an index.
struct PVE2BossWarningEvent {
    /// How long the warning stands.
    int32_t seconds = 0;
    uint64_t bossIndex = 0;

    EVENT_RECORD(Quillory_ECS_UI_PVE2BossWarning, (seconds, iParam), (bossIndex, ulParam))
};

/// When a boss is there.
struct PVE2BossBornEvent {
    uint64_t bossIndex = 0;
    /// Always so; for scripts.
    bool isBorn = true;

    EVENT_RECORD(Quillory_ECS_UI_PVE2BossBorn, (bossIndex, ulParam), (isBorn, bParam))
};

}  // namespace Quillory
