#include "battle/TimeManager.h"

#include "core/lua/ScriptTest.h"
#include "engine/time/Time.h"

namespace Quillory {

class TimeManagerTest : public ScriptTest {};

TEST_F(TimeManagerTest, ServerTimeIgnoresChangesOfDeviceClock) {
    EXPECT_EQ(TimeManager::GetServerTime(), clock.Wall());
    TimeManager::SetServerTime(1999);
    EXPECT_EQ(TimeManager::GetServerTimeSec(), 1);
    clock.Advance(1.5);
    clock.SetWall(5);
    EXPECT_EQ(TimeManager::GetServerTime(), 3499);
    TimeManager::SetServerTime(std::numeric_limits<int64_t>::max());
    clock.Advance(1);
    EXPECT_GT(TimeManager::GetServerTime(), 0) << "the clock should not overflow";
}

TEST_F(TimeManagerTest, StepLengthsAreRounded) {
    const struct {
        float step, rounded;
    } cases[] = {{1.0f / 15, 0.07f}, {1.0f / 30, 0.03f}, {0.025f, 0.02f}, {0.035f, 0.04f}};
    for (const auto& [step, rounded] : cases) {
        Time::SetFixedDeltaTime(step);
        EXPECT_FLOAT_EQ(TimeManager::LogicFrameDeltaTime(), rounded) << step;
    }

    // The time since the start is rounded to three decimals: 3 * 0.0125 = 0.0375.
    Time::SetFixedDeltaTime(0.0125f);
    RunFrames(3, 0.0125f);
    EXPECT_FLOAT_EQ(TimeManager::GetSimulationTime(), 0.038f);
}

TEST_F(TimeManagerTest, ScriptsCanUseTimeManager) {
    Eval("TimeManager.SetServerTime('\\16\\39\\0\\0\\0\\0\\0\\0')");
    EXPECT_EQ(Eval("return TimeManager.GetServerTimeSec()"), "10");
    EXPECT_EQ(Eval("return TimeManager.PauseFightGameClient(true)"), "false");
}

}  // namespace Quillory
