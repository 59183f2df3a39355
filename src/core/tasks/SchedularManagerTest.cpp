#include "core/tasks/SchedularManager.h"

#include "engine/testing/GameTest.h"

namespace Quillory {

using ::testing::ElementsAre;
using ::testing::IsEmpty;

namespace {

struct Ticker : Tracked {
    void Call(float elapsed) {
        calls.push_back(elapsed);
        if (reaction) reaction();
    }
    ScheduleCallback Callback() { return ScheduleCallback::Bind<&Ticker::Call>(this); }
    std::vector<float> Taken() { return std::exchange(calls, {}); }

    std::vector<float> calls;
    std::function<void()> reaction;
};

}  // namespace

class SchedularManagerTest : public GameTest {
protected:
    /// Ticks `count` times, and returns the calls made in each tick.
    std::vector<std::vector<float>> Ticks(int count, float length) {
        std::vector<std::vector<float>> all;
        for (int i = 0; i < count; ++i) {
            schedular.Tick(length);
            all.push_back(ticker.Taken());
        }
        return all;
    }
    /// The calls made in one tick, each with the seconds that the callback received.
    using Calls = std::vector<float>;
    /// Values for `loop_count`.
    static constexpr int32_t kOnce = 1, kEndless = -1;
    static constexpr uint32_t kEveryFrame = 1;
    static constexpr float kNoDelay = 0;

    SchedularManager schedular;
    Ticker ticker;
};

// The arguments of `AddSchedule` and `AddFrameSchedule` are the interval, the delay before the first call, and the
// number of calls.

TEST_F(SchedularManagerTest, CallsGivenNumberOfTimesAtInterval) {
    constexpr float kInterval = 1, kTick = 0.5f;
    schedular.AddSchedule(ticker.Callback(), kInterval, kNoDelay, 3);
    // So that the first call doesn't have to wait, a schedule starts as if an interval had already passed.
    EXPECT_THAT(Ticks(8, kTick),
                ElementsAre(Calls{kInterval + kTick}, Calls{}, Calls{1}, Calls{}, Calls{1}, Calls{}, Calls{}, Calls{}));
}

TEST_F(SchedularManagerTest, CallsOnceAfterDelay) {
    schedular.AddSchedule(ticker.Callback(), 0, 2.5f, kOnce);
    EXPECT_THAT(Ticks(4, 1), ElementsAre(Calls{}, Calls{}, Calls{1}, Calls{}));
}

TEST_F(SchedularManagerTest, NeverCallsIfNumberOfCallsIsZero) {
    schedular.AddSchedule(ticker.Callback(), 0, kNoDelay, 0);
    EXPECT_THAT(Ticks(2, 1), ElementsAre(Calls{}, Calls{}));
}

TEST_F(SchedularManagerTest, CallsEveryFrame) {
    schedular.AddFrameSchedule(ticker.Callback(), kEveryFrame, kNoDelay, kEndless);
    EXPECT_THAT(Ticks(3, 0.25f), ElementsAre(Calls{0.25f}, Calls{0.25f}, Calls{0.25f}));
}

TEST_F(SchedularManagerTest, CallsEveryThirdFrameAfterDelayInSeconds) {
    constexpr uint32_t kEveryThirdFrame = 3;
    schedular.AddFrameSchedule(ticker.Callback(), kEveryThirdFrame, /*delay=*/0.25f, kEndless);
    EXPECT_THAT(Ticks(4, 0.25f), ElementsAre(Calls{0.25f}, Calls{}, Calls{}, Calls{0.75f}));
}

TEST_F(SchedularManagerTest, CallbacksMayChangeListDuringTick) {
    // In the first tick, `ticker` destroys or removes all others except `last`, removes itself, and adds `added`.
    Ticker other, last, added;
    auto dying = std::make_unique<Ticker>();
    schedular.AddFrameSchedule(ticker.Callback(), kEveryFrame, kNoDelay, kEndless);
    schedular.AddFrameSchedule(dying->Callback(), kEveryFrame, kNoDelay, kEndless);
    schedular.AddFrameSchedule(other.Callback(), kEveryFrame, kNoDelay, kEndless);
    schedular.AddFrameSchedule(last.Callback(), kEveryFrame, kNoDelay, kEndless);
    ticker.reaction = [&] {
        dying.reset();
        schedular.RemoveSchedule(ticker.Callback());
        schedular.RemoveSchedule(other.Callback());
        schedular.AddFrameSchedule(added.Callback(), kEveryFrame, kNoDelay, kEndless);
    };
    EXPECT_THAT(Ticks(2, 1), ElementsAre(Calls{1}, Calls{}));
    EXPECT_THAT(other.calls, IsEmpty());
    EXPECT_THAT(last.calls, ElementsAre(1, 1));
    EXPECT_THAT(added.calls, ElementsAre(1, 1));
}

TEST_F(SchedularManagerTest, IgnoresSchedulesWithDestroyedTarget) {
    auto gone = std::make_unique<Ticker>();
    schedular.AddSchedule(gone->Callback(), 1, kNoDelay, 2);
    schedular.AddSchedule(ticker.Callback(), 1, kNoDelay, kOnce);
    schedular.AddSchedule(ticker.Callback(), 1, kNoDelay, kOnce);
    gone.reset();
    schedular.RemoveSchedule(ticker.Callback());
    EXPECT_THAT(Ticks(2, 1), ElementsAre(Calls{2}, Calls{})) << "should remove only one of two equal schedules";
}

TEST_F(SchedularManagerTest, FailedCallCountsAndDoesNotAffectOthers) {
    Ticker last;
    ticker.reaction = [] { throw Error("broken callback"); };
    schedular.AddSchedule(ticker.Callback(), 0, kNoDelay, kOnce);
    schedular.AddFrameSchedule(last.Callback(), kEveryFrame, kNoDelay, kEndless);
    EXPECT_THAT(Ticks(2, 1), ElementsAre(Calls{1}, Calls{}));
    EXPECT_THAT(last.calls, ElementsAre(1, 1));
    EXPECT_THAT(TakeErrors(), ElementsAre("broken callback"));
}

TEST_F(SchedularManagerTest, SkipsLambdaWithDestroyedOwner) {
    auto window = std::make_unique<Ticker>();
    const auto lambda = [w = window.get()](float elapsed) { w->Call(elapsed); };
    // Callbacks without an owner don't compile: they could be called after their target has been destroyed.
    static_assert(!std::is_constructible_v<ScheduleCallback, decltype(lambda)>);
    static_assert(!std::is_constructible_v<ScheduleCallback, void (*)(float)>);
    static_assert(!std::is_constructible_v<ScheduleCallback, Delegate<void(float)>>);
    schedular.AddSchedule({window.get(), lambda}, 0, 1, kOnce);
    schedular.AddSchedule({&ticker, [this](float elapsed) { ticker.Call(elapsed); }}, 0, 1, kOnce);
    schedular.AddSchedule(Bind<&Ticker::Call>(&ticker), 0, 1, kOnce);
    window.reset();
    EXPECT_THAT(Ticks(2, 1), ElementsAre(Calls{1, 1}, Calls{})) << "should make the two calls whose owner exists";
}

}  // namespace Quillory
