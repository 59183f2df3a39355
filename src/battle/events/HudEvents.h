#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

enum class HUDUIChangableBtn : int32_t;

/// Shows or hides a button of the local player; actions raise it.
struct UIChangeByActionEvent {
    HUDUIChangableBtn button{};
    bool isShown = false;
    /// Seconds; only for `Jet`.
    int32_t coolDown = 0;
    /// The key of its label; only for `ExtraBtn`.
    std::string label;

    EVENT_RECORD(Quillory_ECS_UI_UIChangeByAction, (button, iParam), (isShown, bParam), (coolDown, iParam2),
                 (label, sParam))
};

/// Loads a template into the battle's window, or removes it. Actions raise it with a `SendUIMessageNode`.
struct LoadToDynamicEvent {
    std::string path;
    bool isShown = false;
    /// 1 if it opens and closes with its animation; not in the windows of the tutorial and the parkour.
    int32_t animation = 0;

    EVENT_RECORD(Quillory_ECS_UI_LoadToDynamic, (path, sParam), (isShown, bParam), (animation, iParam))
};

/// Shows or hides the icon above the local player; actions raise it.
struct ChangeHeadTopTipsEvent {
    std::string imagePath;
    bool isShown = false;

    EVENT_RECORD(Quillory_ECS_UI_ChangeHeadTopTips, (imagePath, sParam), (isShown, bParam))
};

}  // namespace Quillory
