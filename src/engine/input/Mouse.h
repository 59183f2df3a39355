#pragma once

#include "engine/math/Vector.h"

namespace Quillory {

enum class MouseButton { Left, Right, Middle };

/// The mouse. As with keys, changes take effect at the start of the next frame. Unless the cursor is captured, the left
/// button is also reported as finger 0 in `Touches`.
class Mouse {
public:
    /// Returns the position in pixels from the bottom left.
    static Vector2 Position();
    /// Returns the movement since the last frame in pixels, with y pointing up.
    static Vector2 Delta();
    /// Returns the number of notches that the wheel was turned since the last frame. Positive if it turned away from
    /// the player.
    static float Wheel();
    static bool IsDown(MouseButton button);
    /// Returns whether the button was pressed in this frame.
    static bool WentDown(MouseButton button);
    /// Returns whether the button was released in this frame.
    static bool WentUp(MouseButton button);

    /// A captured cursor is hidden and doesn't move. `SetCaptured` takes effect immediately, and cancels the touch of
    /// the left button.
    static bool Captured();
    static void SetCaptured(bool captured);

    /// The window calls these functions to report the mouse, and tests to simulate it.
    static void MoveTo(Vector2 position);
    static void MoveBy(Vector2 delta);
    static void Press(MouseButton button);
    static void Release(MouseButton button);
    static void Scroll(float notches);
};

}  // namespace Quillory
