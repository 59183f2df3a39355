#include "engine/input/Touches.h"

#include "engine/input/Mouse.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

class TouchesTest : public GameTest {
protected:
    using Lines = std::vector<std::string>;

    /// Runs a frame. Returns the finger, phase, x position and x movement of each touch.
    Lines RunAndListTouches() {
        RunFrames(1);
        Lines lines;
        for (const Touch& touch : Touches::All()) {
            const char* phases[] = {"began", "moved", "rests", "ended", "cancelled"};
            lines.push_back(Format("finger {0} {1}: x {2}, change {3}", touch.fingerId, phases[int(touch.phase)],
                                   touch.position.x, touch.deltaPosition.x));
        }
        return lines;
    }
};

TEST_F(TouchesTest, TwoTapsInOneFrameBothBeginAndEnd) {
    Touches::Press(3, {10, 0});
    Touches::Move(3, {14, 0});
    Touches::Release(3);
    Touches::Press(3, {50, 0});
    Touches::Release(3);
    // Finger 8 isn't down, so this must be ignored.
    Touches::Release(8);
    EXPECT_EQ(Touches::Count(), 0u) << "touches only change at the start of a frame";
    // Each phase is reported in a frame of its own.
    for (const char* touch : {"finger 3 began: x 10, change 0", "finger 3 ended: x 14, change 4",
                              "finger 3 began: x 50, change 0", "finger 3 ended: x 50, change 0"})
        EXPECT_EQ(RunAndListTouches(), Lines{touch});
    EXPECT_EQ(RunAndListTouches(), Lines{});
}

TEST_F(TouchesTest, FingerCanComeFirstAndMoveOnTheSpot) {
    Touches::Press(1, {10, 0});
    Touches::Press(2, {20, 0}, true);
    RunAndListTouches();
    Touches::MoveInPlace(2, {3, 0});
    Touches::MoveInPlace(2, {4, 0});
    EXPECT_EQ(RunAndListTouches(), (Lines{"finger 2 moved: x 20, change 7", "finger 1 rests: x 10, change 0"}));
    Touches::Press(5, {});
    Touches::CancelAll();
    EXPECT_EQ(RunAndListTouches(), (Lines{"finger 2 cancelled: x 20, change 0", "finger 1 cancelled: x 10, change 0"}));
}

TEST_F(TouchesTest, LeftButtonIsFingerWhileCursorIsFree) {
    Mouse::MoveTo({30, 0});
    Mouse::Press(MouseButton::Left);
    EXPECT_EQ(RunAndListTouches(), Lines{"finger 0 began: x 30, change 0"});
    Mouse::MoveBy({5, 0});
    EXPECT_EQ(RunAndListTouches(), Lines{"finger 0 moved: x 35, change 5"});

    // When the cursor is captured, the touch must not end normally, because that would click a button.
    Mouse::SetCaptured(true);
    Mouse::Release(MouseButton::Left);
    EXPECT_EQ(RunAndListTouches(), Lines{"finger 0 cancelled: x 35, change 0"});

    // A captured cursor stays where it is, and only reports how far the mouse has moved.
    Mouse::MoveBy({7, 0});
    Mouse::MoveBy({1, 0});
    Mouse::Press(MouseButton::Left);
    Mouse::Release(MouseButton::Left);
    EXPECT_EQ(RunAndListTouches(), Lines{}) << "a captured cursor isn't a finger";
    EXPECT_TRUE(Mouse::WentDown(MouseButton::Left) && Mouse::WentUp(MouseButton::Left) &&
                !Mouse::IsDown(MouseButton::Left));
    EXPECT_EQ(Mouse::Delta().x, 8);
    EXPECT_EQ(Mouse::Position().x, 35);
}

}  // namespace Quillory
