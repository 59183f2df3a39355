#pragma once

#include <gtest/gtest.h>

#include "engine/base/Delegate.h"
#include "engine/math/Vector.h"

namespace Quillory {

class SceneObject;

/// Operates the UI in tests as a player would, with touches and keys. Also runs the necessary frames. Objects are found
/// by their path, as in `SceneObject::Find`. A call fails if a player couldn't reach the object, so check the result:
/// `EXPECT_TRUE(ui.Tap("Shop/Buy"))`.
class UIDriver {
public:
    using Result = ::testing::AssertionResult;

    explicit UIDriver(Delegate<void()> runFrame) : mRunFrame(std::move(runFrame)) {}

    /// Presses the centre of the object. Fails unless the object is active, on the screen, not faded out, and not
    /// covered by another object at that point.
    [[nodiscard]] Result Press(std::string_view path, int finger = 0);
    [[nodiscard]] Result Tap(std::string_view path, int finger = 0);
    [[nodiscard]] Result Hold(std::string_view path, int frames, int finger = 0);
    /// Presses the object, moves the finger by `movement` pixels, and lifts it while it is moving.
    [[nodiscard]] Result Drag(std::string_view path, Vector2 movement, int frames = 5, int finger = 0);
    /// Taps an input field and types text.
    [[nodiscard]] Result Type(std::string_view path, std::string_view text);
    /// Taps the button or other control with this text in the immediate-mode GUI (see `Gui`).
    [[nodiscard]] Result TapControl(std::string_view text);

    // The following functions act on whatever is at the finger's position. `Move` runs `frames` frames, `TapAt` runs
    // two, and the others run one.
    void PressAt(Vector2 pixel, int finger = 0);
    void Move(Vector2 movement, int frames = 1, int finger = 0);
    void Release(int finger = 0);
    void TapAt(Vector2 pixel, int finger = 0);

    static Vector2 MiddleOf(const SceneObject& object);

private:
    Delegate<void()> mRunFrame;
    std::map<int, Vector2> mFingers;
};

}  // namespace Quillory
