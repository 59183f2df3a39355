#pragma once

#include "engine/gui/Overlay.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// Shows the frame rate, lobby ID, server address and server time in the top left corner of the screen.
class Hud final : public Component, public Overlay {
public:
    Hud() : Overlay(this) {}

    /// Returns the font size for the text of the developer tools, which depends on the screen height.
    static int FontSize();
    /// Changes the screen's resolution. `ratio` is the height divided by the width.
    static Routine ChangeScreenResolution(int width, float ratio);

    void OnOverlay(Gui& gui) override;

    /// Whether the panel for tuning the aim is shown.
    bool m_IsShowPanel = false;

protected:
    void Start() override;

private:
    /// Draws the panel for tuning the aim: how fast the view turns, and how strongly it is attracted by enemies.
    void DrawPanel(Gui& gui);

    /// Background of the panel. It is as large as the screen was when this component started.
    Rect m_BackRect;
};

}  // namespace Quillory
