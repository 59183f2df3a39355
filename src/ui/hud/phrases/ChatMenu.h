#pragma once

#include "core/events/Event.h"
#include "engine/ui/graphics/Image.h"

namespace Quillory {

/// Shared part of the phrase and emoji menus: opening, closing and a cooldown. The cooldown is only displayed; it
/// doesn't block the menu.
struct ChatMenu {
    /// `panel` is the menu. `closePanel` is behind it and catches touches outside the menu.
    Ref<SceneObject> panel, closePanel;
    /// Parts of the button that opens the menu. During the cooldown, `icon` is dimmed and `mask` fills up.
    Ref<Image> icon, mask;
    float coolingTime = 0;
    /// Real time in seconds at which the cooldown started. Empty if none is running.
    std::optional<double> startCD = std::nullopt;

    void Toggle();
    void Close();
    /// Closes this menu. An event with parameters means that the player has chosen a phrase or emoji; in this case,
    /// also starts the cooldown.
    void OnCloseEvent(const Event& event);
    void UpdateCD();

    /// Closes all menus and starts their cooldowns. Call this when the player has chosen something.
    static void CloseAllWithCooldown();
    static void ClearFlags();
};

}  // namespace Quillory
