#pragma once

#include <memory>
#include <string>

#include "engine/device/window/DesktopWindow.h"

namespace Quillory {

/// The devices of a run with a window or a screenshot: window, graphics, sound and input. Must be destroyed before
/// `Runtime::Reset`.
class Display {
public:
    /// Throws `Error` if the window can't be opened. An unseen display has no sound, and only draws frames that may end
    /// up in a screenshot.
    Display(DesktopWindow::Kind kind, Resolution size, float mouseGain = 1);
    ~Display();

    /// `last` is whether a screenshot of this frame may follow.
    void BeforeFrame(bool last);
    void AfterFrame();
    /// Writes the last frame to a PNG file. If this fails, logs an error and returns false.
    bool SaveScreenshot(const std::string& file);

private:
    struct Devices;

    std::unique_ptr<Devices> mDevices;
};

}  // namespace Quillory
