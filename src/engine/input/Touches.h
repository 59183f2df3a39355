#pragma once

#include <cstdint>
#include <span>

#include "engine/math/Vector.h"

namespace Quillory {

enum class TouchPhase { Began, Moved, Stationary, Ended, Canceled };

/// A finger in the current frame. Positions are in pixels from the bottom left.
struct Touch {
    int32_t fingerId = 0;
    TouchPhase phase = TouchPhase::Began;
    Vector2 position;
    /// Movement since the last frame.
    Vector2 deltaPosition;
    /// Where the finger was put down.
    Vector2 pressPosition;
    /// Maximum distance from `pressPosition` so far.
    float maxDistance = 0;

    bool IsOver() const { return phase == TouchPhase::Ended || phase == TouchPhase::Canceled; }
};

/// The fingers on the screen. Changes take effect at the start of the next frame. Even the shortest touch begins in one
/// frame and ends in a later one.
class Touches {
public:
    /// A simulated finger with which the mouse turns the view. It never hits a widget.
    static constexpr int32_t kLookFinger = 100;

    /// Returns all touches, the oldest first. They don't change during a frame.
    static std::span<const Touch> All();
    static size_t Count() { return All().size(); }
    /// Returns null if that finger isn't on the screen.
    static const Touch* Find(int32_t fingerId);

    /// The window calls these functions to report fingers, and tests to simulate them. Pressing a finger that is
    /// already down moves it; any other call for a finger that isn't down is ignored. With `first`, the touch comes
    /// first in `All`.
    static void Press(int32_t fingerId, Vector2 position, bool first = false);
    static void Move(int32_t fingerId, Vector2 position);
    /// Reports a movement of the finger without changing its position.
    static void MoveInPlace(int32_t fingerId, Vector2 delta);
    static void Release(int32_t fingerId);
    /// Ends the touch without releasing it, so that it doesn't click anything.
    static void Cancel(int32_t fingerId);
    static void CancelAll();
};

}  // namespace Quillory
