#pragma once

#include "core/events/Event.h"
#include "engine/ui/graphics/Image.h"

namespace Quillory {

/// What the menus of phrases and of emojis do alike: they open, close, and draw a cool-down that nothing obeys.
struct ChatMenu {
    /// The menu, and the object behind it that catches the touches beside it.
    Ref<SceneObject> panel, closePanel;
    /// Parts of the button that opens the menu: the icon is dimmed while the mask fills.
    Ref<Image> icon, mask;
    float coolingTime = 0;
    /// The real time in seconds at which the cool-down began; none while the menu is ready.
    std::optional<double> startCD = std::nullopt;

    void Toggle();
    void Close();
    /// With parameters, the event that closes the menus also starts their cool-down.
    void OnCloseEvent(const Event& event);
    void UpdateCD();

    /// Tells that something was chosen: all menus close and cool down.
    static void TellChosen();
    static void ClearFlags();
};

}  // namespace Quillory
