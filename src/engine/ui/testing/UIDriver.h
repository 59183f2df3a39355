#pragma once

#include <gtest/gtest.h>

#include "engine/base/Delegate.h"
#include "engine/math/Vector.h"

namespace Quillory {

class SceneObject;

/// A player's hands for tests: works the user interface through real touches and keys, and runs the frames for them.
/// Objects are named as for `SceneObject::Find`. What a player could not reach fails:
/// `EXPECT_TRUE(ui.Tap("Shop/Buy"))`.
class UIDriver {
public:
    using Result = ::testing::AssertionResult;

    explicit UIDriver(Delegate<void()> runFrame) : mRunFrame(std::move(runFrame)) {}

    /// In the middle of the object. It must be active, on the screen, not faded out, and itself or something below it
    /// the topmost hit.
    [[nodiscard]] Result Press(std::string_view path, int finger = 0);
    [[nodiscard]] Result Tap(std::string_view path, int finger = 0);
    [[nodiscard]] Result Hold(std::string_view path, int frames, int finger = 0);
    /// Presses, moves by so many pixels and lifts the finger, still moving.
    [[nodiscard]] Result Drag(std::string_view path, Vector2 way, int frames = 5, int finger = 0);
    /// Taps the field, and types.
    [[nodiscard]] Result Type(std::string_view path, std::string_view text);
    /// A control of the immediate-mode GUI, by its text.
    [[nodiscard]] Result TapControl(std::string_view text);

    // Wherever that is; each takes a frame, a move as many as it is given.
    void PressAt(Vector2 pixel, int finger = 0);
    void Move(Vector2 way, int frames = 1, int finger = 0);
    void Release(int finger = 0);
    void TapAt(Vector2 pixel, int finger = 0);

    static Vector2 MiddleOf(const SceneObject& object);

private:
    Delegate<void()> mRunFrame;
    std::map<int, Vector2> mFingers;
};

}  // namespace Quillory
