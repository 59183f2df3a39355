#include "actions/runner/ActionV2Component.h"
#include "battle/ActorHelpers.h"
#include "battle/movement/RigibodyComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/testing/TestJoystick.h"
#include "testserver/testing/SampleBattleTest.h"

namespace Quillory {

class OuterWallsTest : public SampleBattleTest {
protected:
    static constexpr int32_t kJump = 29;

    TestJoystick joystick{[this] { RunFrames(1); }};
};

TEST_F(OuterWallsTest, CornersOfGoalDoNotSqueezePlayerOut) {
    ASSERT_TRUE(EnterBattle("fishing"));
    // The goal starts at x = -32, and is 1.7 m deep and 6 m wide. The player starts near each of its back corners.
    constexpr float kInGoal = -33, kBehindGoal = -34;
    for (const float z : {2.4f, -2.4f}) {
        LocalPlayer().rigibodyComponent()->SetPosition({kInGoal, 0, z});
        for (int step = 0; step < 240; ++step) {
            if (step % 40 == 0) LocalPlayer().actionV2Component()->Add(kJump);
            // Run towards a point outside the goal. It moves from the side of the goal to behind it, so the player runs
            // into the net at the side, into the corner, and into the wall behind the goal. `Push` runs a frame.
            const Vector3 outside{kInGoal - 0.1f * static_cast<float>(step % 30), 0, z * 1.6f};
            const Vector3 direction = LocalPlayer().transformComponent()->GetRoot()->InverseTransformPoint(outside);
            joystick.Push(Vector2{direction.x, direction.z}.Normalized());
        }
        joystick.Release();
        EXPECT_GT(PositionOf(LocalPlayer()).x, kBehindGoal) << z;
        EXPECT_GT(PositionOf(LocalPlayer()).y, -0.5f) << z;
    }
}

TEST_F(OuterWallsTest, RunnerJumpingAgainstFenceStaysOnTrack) {
    ASSERT_TRUE(EnterBattle("mode11"));
    // The player looks along the track, which leads along the x axis. The fence on the left side is at z = 6.
    constexpr float kFence = 6;
    constexpr Vector2 kLeft{-1, 0};
    LocalPlayer().rigibodyComponent()->SetPosition({1, 0, kFence - 0.5f});
    for (int step = 0; step < 300; ++step) {
        if (step % 12 == 0) LocalPlayer().actionV2Component()->Add(kJump);
        joystick.Push(kLeft);  // Runs a frame.
    }
    EXPECT_LT(PositionOf(LocalPlayer()).z, kFence) << "should run beside the fence, not inside it";
    joystick.Release();
    Play(1);
    EXPECT_GT(PositionOf(LocalPlayer()).y, -0.5f);
}

}  // namespace Quillory
