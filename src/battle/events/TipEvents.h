#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

/// Shows a tip for a few seconds, or hides it. If the event is raised without parameters (`Event::evtParam` is null),
/// the tip explains how to win the match.
struct ShowTargetTipsEvent {
    bool isShown = false;
    /// Format string with placeholders for `first` and `second`.
    std::string text;
    int32_t first = 0, second = 0;

    EVENT_RECORD(Quillory_ECS_UI_ShowTargetTips, (isShown, bParam), (text, sParam), (first, iParam), (second, iParam2))
};

/// Shows a tip until it is replaced or hidden. If the event is raised without parameters (`Event::evtParam` is null),
/// shows the first tip for the current game mode.
struct ShowGuideTipEvent {
    bool isShown = false;
    std::string text;

    EVENT_RECORD(Quillory_ECS_UI_ShowGuideTip, (isShown, bParam), (text, sParam))
};

/// Shows a tip about an important event of the match, such as its approaching end.
struct ShowMilestoneTipEvent {
    /// Format string with placeholders for `seconds`, `first` and `second`.
    std::string text;
    /// Values for the placeholders in `text`. `seconds` counts down while the tip is visible.
    int32_t seconds = 0, first = 0, second = 0;
    /// Whether the tip announces the end of the match. After such a tip, the HUD ignores `ShowMilestoneTipEvent`s that
    /// don't announce the end.
    bool isOfEnd = false;

    EVENT_RECORD(Quillory_ECS_UI_ShowMilestoneTip, (text, sParam), (seconds, iParam), (first, iParam2),
                 (second, iParam3), (isOfEnd, bParam))
};

}  // namespace Quillory
