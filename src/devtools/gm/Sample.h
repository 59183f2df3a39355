#pragma once

#include "engine/gui/Overlay.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// The game master panel. Runs lines typed into the console, and shows a row of buttons at the bottom of the screen.
class Sample final : public Component, public Overlay {
public:
    Sample() : Overlay(this) {}

    void Commond(const std::string& line);
    /// Draws the buttons. Without a console, which only exists in the developers' network, there are none.
    void OnOverlay(Gui& gui) override;

protected:
    void Start() override;

private:
    void DrawBattleButtons(Gui& gui);

    bool mShowMatchInfo = false;
};

}  // namespace Quillory
