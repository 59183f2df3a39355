#pragma once

#include "engine/math/Vector.h"

namespace Quillory {

enum class MouseButton { Left, Right, Middle };

/// The mouse. Changes take effect at the start of the next frame. Unless the cursor is captured, the left button also
/// simulates finger 0 in `Touches`.
class Mouse {
public:
    /// Returns the position in pixels from the bottom left.
    static Vector2 Position();
    /// Returns the movement since the last frame in pixels, with y pointing up.
    static Vector2 Delta();
    /// Returns how many notches the wheel was turned since the last frame. Positive if the wheel was turned away from
    /// the player.
    static float Wheel();
    static bool IsDown(MouseButton button);
    /// Returns whether the button was pressed in this frame.
    static bool WentDown(MouseButton button);
    /// Returns whether the button was released in this frame.
    static bool WentUp(MouseButton button);

    /// A captured cursor is hidden and doesn't move. `SetCaptured` takes effect immediately, and cancels the touch that
    /// the left button simulates.
    static bool Captured();
    static void SetCaptured(bool captured);

    /// The window calls these functions to report mouse events, and tests call them to simulate events.
    static void MoveTo(Vector2 position);
    static void MoveBy(Vector2 delta);
    static void Press(MouseButton button);
    static void Release(MouseButton button);
    static void Scroll(float notches);
};

}  // namespace Quillory
