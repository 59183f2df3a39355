#pragma once

#include <cstdint>
#include <span>

#include "engine/math/Vector.h"

namespace Quillory {

enum class TouchPhase { Began, Moved, Stationary, Ended, Canceled };

/// A finger's touch in the current frame. Positions are in pixels from the bottom left.
struct Touch {
    int32_t fingerId = 0;
    TouchPhase phase = TouchPhase::Began;
    Vector2 position;
    /// Movement since the last frame.
    Vector2 deltaPosition;
    /// Position at which the finger was put down.
    Vector2 pressPosition;
    /// Maximum distance from `pressPosition` so far.
    float maxDistance = 0;

    bool IsOver() const { return phase == TouchPhase::Ended || phase == TouchPhase::Canceled; }
};

/// The fingers that touch the screen. Changes take effect at the start of the next frame. Even the shortest touch
/// begins in one frame and ends in a later one.
class Touches {
public:
    /// ID of a simulated finger that turns the view when the mouse is moved. This finger never presses a widget.
    static constexpr int32_t kLookFinger = 100;

    /// Returns all touches, the oldest first. The touches don't change during a frame.
    static std::span<const Touch> All();
    static size_t Count() { return All().size(); }
    /// Returns null if that finger isn't on the screen.
    static const Touch* Find(int32_t fingerId);

    /// The window calls these functions to report touches, and tests call them to simulate touches. `Press` moves a
    /// finger that is already down. The other functions ignore fingers that aren't down. If `first` is true, the touch
    /// becomes the first one in `All`.
    static void Press(int32_t fingerId, Vector2 position, bool first = false);
    static void Move(int32_t fingerId, Vector2 position);
    /// Adds to the finger's `deltaPosition`, but leaves its `position` unchanged. Used to turn the view with the mouse,
    /// so that the simulated finger never reaches the edge of the screen.
    static void MoveInPlace(int32_t fingerId, Vector2 delta);
    static void Release(int32_t fingerId);
    /// Ends the touch without releasing it, so that it doesn't click anything.
    static void Cancel(int32_t fingerId);
    static void CancelAll();
};

}  // namespace Quillory
