#pragma once

#include <array>
#include <optional>

#include "engine/desktop/DesktopControls.h"

union SDL_Event;

namespace Quillory {

/// Passes window events to the engine: keys, text, mouse, touches, focus, resizing and closing.
class WindowEvents {
public:
    explicit WindowEvents(float mouseGain) : mControls(DesktopBindings::Load(), mouseGain) {}

    /// Handles the window's events since the last call. Call this before each frame.
    void Pump();

private:
    void Handle(const SDL_Event& event);
    /// Enables text input while the player is typing, and reports the caret's position to input methods.
    void UpdateTextInput();
    /// Reports a key to `Keyboard`, for text fields, and to `mControls`, which turn it into touches.
    void HandleKey(const SDL_Event& event);
    /// Reports a mouse button to `Mouse`, for clicks with the cursor, and to `mControls`, which turn it into touches.
    void HandleButton(const SDL_Event& event);
    /// Reports a finger on a touchscreen to `Touches`.
    void HandleFinger(const SDL_Event& event);
    /// Ends all touches and releases the mouse buttons when the window loses the focus.
    void ReleaseAll();

    DesktopControls mControls;
    bool mFocused = true;
    /// The caret area that was last reported to input methods, in pixels from the top left. Empty if it has to be
    /// reported again.
    Rect mCaretArea;
    /// Whether the player uses a touchscreen: the last press came from a finger instead of a mouse button. Disables
    /// `mControls`, which would capture the cursor and simulate other touches.
    bool mUsesTouchscreen = false;
    /// The system's ID for each touch, indexed by our own ID. Empty if there is no touch with this ID.
    std::array<std::optional<int64_t>, 10> mFingers;
};

}  // namespace Quillory
