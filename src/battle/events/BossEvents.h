#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

/// Raised a few seconds before a boss appears. When a wave that needs a warning starts,
/// `Quillory_ECS_UI_PVE2GroupWarning` is raised instead. It has the same values, except for `bossIndex`.
struct PVE2BossWarningEvent {
    /// Seconds for which the HUD shows the warning.
    int32_t seconds = 0;
    uint64_t bossIndex = 0;

    EVENT_RECORD(Quillory_ECS_UI_PVE2BossWarning, (seconds, iParam), (bossIndex, ulParam))
};

/// Raised when a boss has appeared.
struct PVE2BossBornEvent {
    uint64_t bossIndex = 0;
    /// Always true. Only exists because scripts read it.
    bool isBorn = true;

    EVENT_RECORD(Quillory_ECS_UI_PVE2BossBorn, (bossIndex, ulParam), (isBorn, bParam))
};

}  // namespace Quillory
