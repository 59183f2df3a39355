#pragma once

#include "core/events/Event.h"
#include "engine/ui/graphics/Image.h"

namespace Quillory {

/// What the menus of phrases and of emojis do alike: they open, close, and draw a cool-down that nothing obeys.
struct ChatMenu {
    /// The second catches the touches beside the first.
    Ref<SceneObject> panel, closePanel;
    /// Of its button: the icon is dimmed while the mask fills.
    Ref<Image> icon, mask;
    float coolingTime = 0;
    /// Real time; none while it is ready.
    std::optional<double> startCD = std::nullopt;

    void Toggle();
    void Close();
    /// With parameters, the event that closes the menus also starts their cool-down.
    void OnCloseEvent(const Event& event);
    void UpdateCD();

    /// Something was chosen: all menus close and cool down.
    static void TellChosen();
    static void ClearFlags();
};

}  // namespace Quillory
