#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

enum class HUDUIChangableBtn : int32_t;

/// Shows or hides a button on the HUD. Raised by actions.
struct UIChangeByActionEvent {
    HUDUIChangableBtn button{};
    bool isShown = false;
    /// Cooldown in seconds. Only used for `Jet`.
    int32_t coolDown = 0;
    /// Key of the button's label. Only used for `ExtraBtn`.
    std::string label;

    EVENT_RECORD(Quillory_ECS_UI_UIChangeByAction, (button, iParam), (isShown, bParam), (coolDown, iParam2),
                 (label, sParam))
};

/// Loads a template into the main window of the current mode, or removes it. Raised by actions with a
/// `SendUIMessageNode`.
struct LoadToDynamicEvent {
    std::string path;
    bool isShown = false;
    /// 1 to play the opening and closing animations. Ignored by the tutorial and parkour windows.
    int32_t animation = 0;

    EVENT_RECORD(Quillory_ECS_UI_LoadToDynamic, (path, sParam), (isShown, bParam), (animation, iParam))
};

/// Shows or hides the icon above the local player. Raised by actions.
struct ChangeHeadTopTipsEvent {
    std::string imagePath;
    bool isShown = false;

    EVENT_RECORD(Quillory_ECS_UI_ChangeHeadTopTips, (imagePath, sParam), (isShown, bParam))
};

}  // namespace Quillory
