/*
 * Opens the window and runs its devices around each frame. `BeforeFrame` handles input, then tells
 * the renderer whether to draw. `AfterFrame` reads that choice back before it presents the image,
 * so the two are called in pairs.
 */
#include "engine/device/window/Display.h"

#include "engine/application/Application.h"
#include "engine/device/gl/FrameRenderer.h"
#include "engine/device/gl/GlDevice.h"
#include "engine/device/speaker/Speaker.h"
#include "engine/device/window/WindowEvents.h"

namespace Quillory {

struct Display::Devices {
    Devices(DesktopWindow::Kind kind, Resolution size) : window(kind, size) {}

    // Destroyed last, as members go in reverse order, so it outlives the device and renderer.
    DesktopWindow window;
    GlDevice device;
    FrameRenderer renderer{device};
    std::optional<WindowEvents> events;
    std::unique_ptr<Speaker> speaker;
};

Display::Display(DesktopWindow::Kind kind, Resolution size, float mouseGain)
    : mDevices(std::make_unique<Devices>(kind, size)) {
    const DesktopWindow& window = mDevices->window;
    Screen::SetSize(window.Size().width, window.Size().height);
    Screen::SetDisplaySize(window.DisplaySize());
    if (!window.UsesDisplay()) return;
    mDevices->events.emplace(mouseGain);
    mDevices->speaker = Speaker::Open();
}

Display::~Display() = default;

void Display::BeforeFrame(bool last) {
    if (mDevices->events) mDevices->events->Pump();
    mDevices->renderer.toWindow = mDevices->window.UsesDisplay() && !last;
    // Offscreen, frames before the last are skipped. The last is drawn even if the window is
    // minimised.
    mDevices->renderer.skipsFrames = !last && (!mDevices->window.UsesDisplay() || mDevices->window.Minimised());
}

void Display::AfterFrame() {
    // Comes before the return, so sound is also updated while the window is minimised.
    if (mDevices->speaker) mDevices->speaker->Update();
    if (!mDevices->window.UsesDisplay() || mDevices->renderer.skipsFrames) return;
    mDevices->renderer.Present(Screen::Width(), Screen::Height());
    mDevices->window.Swap(Application::Current().verticalSync);
}

bool Display::SaveScreenshot(const std::string& file) {
    return mDevices->renderer.SaveScreenshot(file);
}

}  // namespace Quillory
