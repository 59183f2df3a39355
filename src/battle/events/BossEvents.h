#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

/// Raised before a boss appears. Before a group of monsters appears, `Quillory_ECS_UI_PVE2GroupWarning` is raised
/// instead, without an index.
struct PVE2BossWarningEvent {
    /// Duration of the warning.
    int32_t seconds = 0;
    uint64_t bossIndex = 0;

    EVENT_RECORD(Quillory_ECS_UI_PVE2BossWarning, (seconds, iParam), (bossIndex, ulParam))
};

/// Raised when a boss has appeared.
struct PVE2BossBornEvent {
    uint64_t bossIndex = 0;
    /// Always true. Kept for the scripts.
    bool isBorn = true;

    EVENT_RECORD(Quillory_ECS_UI_PVE2BossBorn, (bossIndex, ulParam), (isBorn, bParam))
};

}  // namespace Quillory
