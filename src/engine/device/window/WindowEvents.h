#pragma once

#include <array>
#include <optional>

#include "engine/desktop/DesktopControls.h"

union SDL_Event;

namespace Quillory {

/// Tells the engine what the player does to the open window: keys, text, mouse, fingers, focus, size and closing.
class WindowEvents {
public:
    explicit WindowEvents(float mouseGain) : mControls(DesktopBindings::Load(), mouseGain) {}

    /// Ahead of each frame.
    void Pump();

private:
    void Handle(const SDL_Event& event);
    void HandleKey(const SDL_Event& event);
    void HandleButton(const SDL_Event& event);
    void HandleFinger(const SDL_Event& event);
    void LetGo();

    DesktopControls mControls;
    bool mFocused = true;
    /// Whether a real finger was the last thing to press.
    bool mTouched = false;
    /// The system's number for each of our fingers.
    std::array<std::optional<int64_t>, 10> mFingers;
};

}  // namespace Quillory
