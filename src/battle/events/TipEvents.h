#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

/// Shows a tip for a few seconds, or hides it. Raised without values it shows what wins the match.
struct ShowTargetTipsEvent {
    bool isShown = false;
    /// A format for the two numbers.
    std::string text;
    int32_t first = 0, second = 0;

    EVENT_RECORD(Quillory_ECS_UI_ShowTargetTips, (isShown, bParam), (text, sParam), (first, iParam), (second, iParam2))
};

/// Shows a tip that stays, or hides it. Raised without values it shows the mode's first one.
struct ShowGuideTipEvent {
    bool isShown = false;
    std::string text;

    EVENT_RECORD(Quillory_ECS_UI_ShowGuideTip, (isShown, bParam), (text, sParam))
};

/// Shows what has just been reached, or what comes.
struct ShowMilestoneTipEvent {
    /// A format for the seconds left and the two numbers.
    std::string text;
    int32_t seconds = 0, first = 0, second = 0;
    /// From then on only such tips are shown.
    bool isOfEnd = false;

    EVENT_RECORD(Quillory_ECS_UI_ShowMilestoneTip, (text, sParam), (seconds, iParam), (first, iParam2),
                 (second, iParam3), (isOfEnd, bParam))
};

}  // namespace Quillory
