#pragma once

#include <cstdint>
#include <span>

#include "engine/math/Vector.h"

namespace Quillory {

enum class TouchPhase { Began, Moved, Stationary, Ended, Canceled };

/// One finger in one frame, in pixels from the bottom left.
struct Touch {
    int32_t fingerId = 0;
    TouchPhase phase = TouchPhase::Began;
    Vector2 position;
    /// Since the last frame.
    Vector2 deltaPosition;
    /// Where it was put down, and how far it has been from there.
    Vector2 pressPosition;
    float reach = 0;

    bool IsOver() const { return phase == TouchPhase::Ended || phase == TouchPhase::Canceled; }
};

/// The fingers on the screen. What is reported counts from the start of the next frame, and each touch has a frame in
/// which it begins and a later one in which it ends, however short it was.
class Touches {
public:
    /// The finger by which a mouse turns the view. It never hits a widget.
    static constexpr int32_t kLookFinger = 100;

    /// The oldest first; the same all through a frame.
    static std::span<const Touch> All();
    static size_t Count() { return All().size(); }
    /// None when that finger is not there.
    static const Touch* Find(int32_t fingerId);

    /// The window reports its fingers here; a test its own. A press of a finger that is down moves it; anything else of
    /// one that is not is dropped. `first` puts the touch ahead of the others.
    static void Press(int32_t fingerId, Vector2 position, bool first = false);
    static void Move(int32_t fingerId, Vector2 position);
    /// The finger reports this movement and stays where it is.
    static void Rub(int32_t fingerId, Vector2 delta);
    static void Release(int32_t fingerId);
    /// Ends the touch as one that the player has not meant to end.
    static void Cancel(int32_t fingerId);
    static void CancelAll();
};

}  // namespace Quillory
