#include "ecs/world/GameCoreSchedule.h"

#include "engine/testing/GameTest.h"
#include "engine/time/Time.h"

namespace Quillory {

namespace {

struct Caller : Tracked {
    std::vector<float> calls;
    std::function<void()> react;

    void OnStep(float length) {
        calls.push_back(length);
        if (react) std::exchange(react, nullptr)();
    }
    GameCoreSchedule::Updator Callback() { return GameCoreSchedule::Updator::Bind<&Caller::OnStep>(this); }
};

}  // namespace

class GameCoreScheduleTest : public GameTest {
protected:
    GameCoreSchedule schedule;
    Caller first, second;
};

TEST_F(GameCoreScheduleTest, CallsEachCallbackOncePerStepAndAddsUpTimes) {
    // The lengths before `Init`, which takes over the engine's.
    EXPECT_FLOAT_EQ(GameCoreSchedule::frameDeltaTime(), 0.017f);
    EXPECT_FLOAT_EQ(GameCoreSchedule::fixedDeltaTime(), 0.034f);
    Time::SetFixedDeltaTime(0.05f);
    schedule.Init();
    schedule.AddFixedUpdator(first.Callback());
    schedule.AddFixedUpdator(first.Callback());  // Already added, so this has no effect.
    schedule.AddFrameUpdator(second.Callback());
    schedule.FixedUpdate();
    schedule.FixedUpdate();
    EXPECT_THAT(first.calls, ::testing::ElementsAre(0.05f, 0.05f));
    EXPECT_THAT(second.calls, ::testing::IsEmpty());
    EXPECT_FLOAT_EQ(GameCoreSchedule::fixedTime(), 2 * 0.05f);
    schedule.Terminate();
    schedule.FixedUpdate();
    EXPECT_EQ(first.calls.size(), 2u);
}

TEST_F(GameCoreScheduleTest, CallbacksMayAddAndRemoveCallbacks) {
    Caller third;
    auto dying = std::make_unique<Caller>();
    for (Caller* caller : {&first, &second, dying.get()}) schedule.AddFrameUpdator(caller->Callback());
    // The first callback removes the second, adds the third, removes itself and adds itself again.
    first.react = [&] {
        schedule.RemoveFrameUpdator(second.Callback());
        schedule.AddFrameUpdator(third.Callback());
        schedule.RemoveFrameUpdator(first.Callback());
        schedule.AddFrameUpdator(first.Callback());
        dying.reset();
    };
    schedule.FrameUpdate();
    EXPECT_EQ(second.calls.size() + third.calls.size(), 0u)
        << "should call neither removed callbacks nor, in this update, added ones";
    schedule.FrameUpdate();
    EXPECT_EQ(first.calls.size(), 2u) << "should call a callback that was removed and added again";
    EXPECT_EQ(third.calls.size(), 1u);
}

}  // namespace Quillory
