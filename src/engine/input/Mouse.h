#pragma once

#include "engine/math/Vector.h"

namespace Quillory {

enum class MouseButton { Left, Right, Middle };

/// Counts from the start of the next frame, like the keys. While the cursor is free, the left button is finger 0 too.
class Mouse {
public:
    /// Pixels from the bottom left.
    static Vector2 Position();
    /// These two since the last frame: pixels, y upwards; notches, above zero away from the player.
    static Vector2 Delta();
    static float Wheel();
    static bool IsDown(MouseButton button);
    /// In this frame.
    static bool WentDown(MouseButton button);
    static bool WentUp(MouseButton button);

    /// A captured cursor is hidden and stays where it is. Takes effect at once, and cancels its finger.
    static bool Captured();
    static void SetCaptured(bool captured);

    /// The window reports here; a test moves its own.
    static void MoveTo(Vector2 position);
    static void MoveBy(Vector2 delta);
    static void Press(MouseButton button);
    static void Release(MouseButton button);
    static void Scroll(float notches);
};

}  // namespace Quillory
