#pragma once

#include <memory>
#include <string>

#include "engine/device/window/DesktopWindow.h"

namespace Quillory {

/// Window, graphics, sound and input, for runs with a window or a screenshot. Must be destroyed before
/// `Runtime::Reset`.
class Display {
public:
    /// Throws `Error` if the window can't be opened. An offscreen display has no sound, and only draws frames that may
    /// be needed for a screenshot.
    Display(DesktopWindow::Kind kind, Resolution size, float mouseGain = 1);
    ~Display();

    /// Set `last` for the last frame of the run, so that a screenshot can be taken of it.
    void BeforeFrame(bool last);
    void AfterFrame();
    /// Writes the last frame to a PNG file. If this fails, logs an error and returns false.
    bool SaveScreenshot(const std::string& file);

private:
    struct Devices;

    std::unique_ptr<Devices> mDevices;
};

}  // namespace Quillory
