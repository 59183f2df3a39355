#pragma once

#include "engine/gui/Overlay.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// Shows the frame rate, the lobby's ID, the server's address and its time in the top left corner of the screen.
class Hud final : public Component, public Overlay {
public:
    Hud() : Overlay(this) {}

    /// Font size of texts for developers. It depends on the height of the screen.
    static int FontSize();
    /// `ratio` is height divided by width.
    static Routine ChangeScreenResolution(int width, float ratio);

    void OnOverlay(Gui& gui) override;

    /// Whether the panel for tuning the aim is shown.
    bool m_IsShowPanel = false;

protected:
    void Start() override;

private:
    void DrawPanel(Gui& gui);

    /// Background of the panel. It covers the screen at its initial size.
    Rect m_BackRect;
};

}  // namespace Quillory
