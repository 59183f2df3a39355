#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

/// Shows a tip for a few seconds, or hides it. If raised without values, shows how to win the match.
struct ShowTargetTipsEvent {
    bool isShown = false;
    /// Format string with placeholders for `first` and `second`.
    std::string text;
    int32_t first = 0, second = 0;

    EVENT_RECORD(Quillory_ECS_UI_ShowTargetTips, (isShown, bParam), (text, sParam), (first, iParam), (second, iParam2))
};

/// Shows a tip until it is replaced or hidden. If raised without values, shows the first tip of the mode.
struct ShowGuideTipEvent {
    bool isShown = false;
    std::string text;

    EVENT_RECORD(Quillory_ECS_UI_ShowGuideTip, (isShown, bParam), (text, sParam))
};

/// Shows a tip about something that has just been achieved or is about to happen.
struct ShowMilestoneTipEvent {
    /// Format string with placeholders for `seconds`, `first` and `second`.
    std::string text;
    /// `seconds` counts down while the tip is shown.
    int32_t seconds = 0, first = 0, second = 0;
    /// Whether the tip is about the end of the match. After such a tip, all other milestone tips are ignored.
    bool isOfEnd = false;

    EVENT_RECORD(Quillory_ECS_UI_ShowMilestoneTip, (text, sParam), (seconds, iParam), (first, iParam2),
                 (second, iParam3), (isOfEnd, bParam))
};

}  // namespace Quillory
