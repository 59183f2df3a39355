#include "engine/input/Touches.h"

#include "engine/input/Mouse.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

class TouchesTest : public GameTest {
protected:
    /// Runs a frame. Returns the finger, phase, x position and x movement of each touch.
    std::string RunAndListTouches() {
        RunFrames(1);
        std::string text;
        for (const Touch& touch : Touches::All()) {
            const char* phases[] = {"began", "moved", "rests", "ended", "cancelled"};
            text += Format("{0} {1} {2}+{3};", touch.fingerId, phases[int(touch.phase)], touch.position.x,
                           touch.deltaPosition.x);
        }
        return text;
    }
};

TEST_F(TouchesTest, TwoTapsInOneFrameBothBeginAndEnd) {
    Touches::Press(3, {10, 0});
    Touches::Move(3, {14, 0});
    Touches::Release(3);
    Touches::Press(3, {50, 0});
    Touches::Release(3);
    Touches::Release(8);
    EXPECT_EQ(Touches::Count(), 0u);
    for (const char* frame : {"3 began 10+0;", "3 ended 14+4;", "3 began 50+0;", "3 ended 50+0;", ""})
        EXPECT_EQ(RunAndListTouches(), frame);
}

TEST_F(TouchesTest, FingerCanComeFirstAndMoveOnTheSpot) {
    Touches::Press(1, {10, 0});
    Touches::Press(2, {20, 0}, true);
    RunAndListTouches();
    Touches::MoveInPlace(2, {3, 0});
    Touches::MoveInPlace(2, {4, 0});
    EXPECT_EQ(RunAndListTouches(), "2 moved 20+7;1 rests 10+0;");
    Touches::Press(5, {});
    Touches::CancelAll();
    EXPECT_EQ(RunAndListTouches(), "2 cancelled 20+0;1 cancelled 10+0;");
}

TEST_F(TouchesTest, LeftButtonIsFingerWhileCursorIsFree) {
    Mouse::MoveTo({30, 0});
    Mouse::Press(MouseButton::Left);
    EXPECT_EQ(RunAndListTouches(), "0 began 30+0;");
    Mouse::MoveBy({5, 0});
    EXPECT_EQ(RunAndListTouches(), "0 moved 35+5;");
    Mouse::SetCaptured(true);
    Mouse::Release(MouseButton::Left);
    EXPECT_EQ(RunAndListTouches(), "0 cancelled 35+0;");
    Mouse::MoveBy({7, 0});
    Mouse::MoveBy({1, 0});
    Mouse::Press(MouseButton::Left);
    Mouse::Release(MouseButton::Left);
    EXPECT_EQ(RunAndListTouches(), "");
    EXPECT_TRUE(Mouse::WentDown(MouseButton::Left) && Mouse::WentUp(MouseButton::Left) &&
                !Mouse::IsDown(MouseButton::Left));
    EXPECT_EQ(Mouse::Delta().x, 8);
    EXPECT_EQ(Mouse::Position().x, 35);
}

}  // namespace Quillory
