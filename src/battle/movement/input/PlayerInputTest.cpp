#include "battle/movement/input/PlayerInput.h"

#include "engine/application/Screen.h"
#include "engine/input/Touches.h"
#include "engine/testing/GameTest.h"
#include "engine/ui/pointer/PointerInput.h"

namespace Quillory {

class PlayerInputTest : public GameTest {
protected:
    static constexpr int32_t kThumb = 1, kOther = 2;

    PlayerInputTest() { Screen::SetSize(2000, 1080); }

    void PutFinger(int32_t finger, Vector2 position) {
        Touches::Press(finger, position);
        RunFrames(1);
    }
    /// Moves the finger to `goal` within five frames, and returns how far it has turned the view.
    float Slide(int32_t finger, Vector2 goal) {
        const Vector2 from = Touches::Find(finger)->position;
        float turned = 0;
        for (int step = 1; step <= 5; ++step) {
            Touches::Move(finger, Lerp(from, goal, static_cast<float>(step) / 5));
            RunFrames(1);
            turned += PlayerInput::ScreenDelta().x;
        }
        return turned;
    }
};

TEST_F(PlayerInputTest, ThumbTurnsViewDespiteOtherFingers) {
    // Simulate a palm that touches the edge of the screen and moves slightly.
    PutFinger(kOther, {1990, 500});
    Slide(kOther, {1988, 500});
    PutFinger(kThumb, {1200, 700});
    EXPECT_NEAR(Slide(kThumb, {1300, 700}), 100, 0.01f);
    // `kThumb` still turns the view when it is back at its starting position. A tap with another finger doesn't turn
    // the view, even if that finger moves a little.
    EXPECT_NEAR(Slide(kThumb, {1201, 700}), -99, 0.01f);
    Touches::Release(kOther);
    RunFrames(2);
    PutFinger(kOther, {1800, 200});
    EXPECT_EQ(Slide(kOther, {1815, 200}), 0);
    Touches::Release(kOther);
    RunFrames(2);
    // `kOther` starts on the joystick's side of the screen, and slides to the side that turns the view. It only turns
    // the view after `kThumb` has been lifted.
    PutFinger(kOther, {300, 200});
    Slide(kOther, {1100, 200});
    EXPECT_NEAR(Slide(kThumb, {1301, 700}), 100, 0.01f);
    Touches::Release(kThumb);
    RunFrames(2);
    EXPECT_NEAR(Slide(kOther, {1150, 200}), 50, 0.01f);
}

TEST_F(PlayerInputTest, TapOnButtonLeavesViewToOtherThumb) {
    PointerInput::SetHitBlocker([](Vector2 pixel) { return pixel.x > 1500; });
    PutFinger(kThumb, {1200, 700});
    PutFinger(kOther, {1800, 200});
    EXPECT_EQ(Slide(kOther, {1815, 200}), 0);
    EXPECT_NEAR(Slide(kThumb, {1205, 700}), 5, 0.01f);
    Touches::Release(kThumb);
    RunFrames(2);
    // When the thumb has been lifted, the other finger can aim, even though it started on the button.
    EXPECT_NEAR(Slide(kOther, {1810, 200}), -5, 0.01f);
}

}  // namespace Quillory
