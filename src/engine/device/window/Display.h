#pragma once

#include <memory>
#include <string>

#include "engine/device/window/DesktopWindow.h"

namespace Quillory {

/// The devices of a run that is not headless: window, picture, sound and input. It ends ahead of the `Runtime`.
class Display {
public:
    /// Throws `Error` with the reason. An unseen one is silent, and draws only what a screenshot needs.
    Display(DesktopWindow::Kind kind, Resolution size, float mouseGain = 1);
    ~Display();

    /// `last` says that a screenshot of this frame may follow.
    void BeforeFrame(bool last);
    void AfterFrame();
    /// Of the last frame, as a PNG; false, and an error line, when it cannot be written.
    bool SaveScreenshot(const std::string& file);

private:
    struct Devices;

    std::unique_ptr<Devices> mDevices;
};

}  // namespace Quillory
