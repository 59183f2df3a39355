#include "core/profiling/ProfilerFactory.h"

#include "core/profiling/FloatRollingAverage.h"
#include "core/profiling/FrameAnalyzer.h"
#include "core/profiling/ProfilerMarkers.h"
#include "core/profiling/ProfilerSample.h"
#include "core/profiling/SnapshotMemory.h"
#include "core/profiling/WeightedTimedMovingAverage.h"
#include "core/strings/Utf16.h"
#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "engine/scene/SceneObject.h"
#include "engine/testing/GameTest.h"
#include "engine/time/Time.h"

namespace Quillory {

using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::SizeIs;
using ::testing::StartsWith;

class ProfilerTest : public GameTest {
protected:
    std::string Read(const std::string& name) {
        const std::string bytes = Files::Read(Folders::PersistentData() + "/Log/" + name).value_or("none");
        std::u16string units(bytes.size() / 2, 0);
        std::memcpy(units.data(), bytes.data(), 2 * units.size());
        return ToUtf8(units);
    }
    void Pass(double milliseconds) { clock.Advance(milliseconds / 1000); }
};

TEST_F(ProfilerTest, SeparatesOwnTimeFromNestedScopes) {
    constexpr double kOuter = 1, kFirstInner = 3, kSecondInner = 3.01, kNested = 2;
    for (const double innerTime : {kFirstInner, kSecondInner}) {
        const auto outer = ProfilerFactory::GetAndStartProfiler("Out", "er");  // Joined to "Outer".
        Pass(kOuter);
        const auto inner = ProfilerFactory::GetAndStartProfiler("Inner");
        Pass(innerTime);
        // The time of an "Outer" scope within "Inner" belongs to "Inner", because "Outer" is already running.
        const auto again = ProfilerFactory::GetAndStartProfiler("Outer");
        Pass(kNested);
    }
    constexpr double kInnerSum = kFirstInner + kSecondInner + 2 * kNested;
    const auto& outer = *ProfilerFactory::GetProfiler("Outer");
    const auto& inner = *ProfilerFactory::GetProfiler("Inner");
    EXPECT_EQ(outer.NumberOfCalls(), 4);
    EXPECT_NEAR(outer.ElapsedMilliseconds(), 2 * kOuter + kInnerSum, 1e-6);
    EXPECT_NEAR(outer.ElapsedMillisecondsSelf(), 2 * kOuter, 1e-6);
    EXPECT_NEAR(inner.ElapsedMillisecondsSelf(), kInnerSum, 1e-6);
    // The longest single call.
    EXPECT_NEAR(inner.MaxSingleFrameTimeInMs(), kSecondInner + kNested, 1e-6);
}

TEST_F(ProfilerTest, CountsRunsAboveThreeMilliseconds) {
    for (const double length : {3.0, 3.01, 1.0}) {
        const auto scope = ProfilerFactory::GetAndStartProfiler("A");
        Pass(length);
    }
    EXPECT_EQ(ProfilerFactory::GetProfiler("A")->NumberOfCallsGreaterThan3ms(), 1);
}

TEST_F(ProfilerTest, ReportIncludesRunningScope) {
    const auto a = ProfilerFactory::GetAndStartProfiler("A");
    Pass(4);
    ProfilerFactory::GetProfiler("Idle");  // It hasn't measured anything, so it isn't listed.
    ProfilerFactory::DumpProfilerInfo(/*timeThresholdToLog=*/0, /*resetProfilers=*/true, /*bWriteToFile=*/true);

    // The call hasn't ended, so its 4 ms don't count yet for the maximum and the number of long calls.
    const std::string line =
        "Profiler A - Total: 4ms | Self - 4.00ms | Number of calls - 1 | Max Single Call - 0.00ms"
        " | Number of SingleCallTime>3ms - 0\n";
    const std::string sum = "Profiler Full stopwatch measured(ms): 4";
    EXPECT_THAT(TakeLog(), ElementsAre(line, sum));
    // In the file, each report begins with a line of 102 dashes.
    EXPECT_EQ(Read("ProfilerInfoLog.txt"), "\n" + std::string(102, '-') + "\n" + line + sum);
}

TEST_F(ProfilerTest, MeasuresCorrectlyAfterResetInsideRunningScope) {
    {
        const auto a = ProfilerFactory::GetAndStartProfiler("A");
        Pass(4);
        ProfilerFactory::DumpProfilerInfo(/*timeThresholdToLog=*/0, /*resetProfilers=*/true, /*bWriteToFile=*/false);
    }
    {
        const auto b = ProfilerFactory::GetAndStartProfiler("B");
        const auto a = ProfilerFactory::GetAndStartProfiler("A");
        Pass(1);
    }
    EXPECT_NEAR(ProfilerFactory::GetProfiler("A")->ElapsedMillisecondsSelf(), 1, 1e-6);
    EXPECT_NEAR(ProfilerFactory::GetProfiler("B")->ElapsedMillisecondsSelf(), 0, 1e-6);
}

TEST_F(ProfilerTest, AppendsReportsToFile) {
    const auto a = ProfilerFactory::GetAndStartProfiler("A");
    Pass(4);
    ProfilerFactory::DumpProfilerInfo(/*timeThresholdToLog=*/0, /*resetProfilers=*/false, /*bWriteToFile=*/true);
    const std::string firstReport = Read("ProfilerInfoLog.txt");
    ProfilerFactory::DumpProfilerInfo(/*timeThresholdToLog=*/10, /*resetProfilers=*/false, /*bWriteToFile=*/true);
    EXPECT_THAT(Read("ProfilerInfoLog.txt"), StartsWith(firstReport + "\n---"));
}

TEST_F(ProfilerTest, MeasuresNothingWhileDisabled) {
    ProfilerFactory::SetDoNotProfile(true);
    EXPECT_FALSE(ProfilerFactory::GetAndStartProfiler("A"));
}

TEST_F(ProfilerTest, SamplesEndWithScopeEvenOnException) {
    std::string seen;
    Runtime::State<FrameProfiler>() = {[&](const char* name) { seen += name; }, [&] { seen += "|"; }};
    try {
        const ProfilerSample outer("a"), inner("b");
        throw Error("broken step");
    } catch (const Error&) {
        EXPECT_EQ(seen, "ab||");
    }
}

TEST_F(ProfilerTest, MeasuresTimeBetweenMarkers) {
    using Tag = TAG_PhysicsFixedUpdate;
    const auto start = CreateProfilerMarker<CustomProfilerMarkerStart<Tag>>::GetNewSystem(Tag::NAME);
    const auto end = CreateProfilerMarker<CustomProfilerMarkerEnd<Tag>>::GetNewSystem(Tag::NAME);
    start.updateFunction();
    Pass(2);
    end.updateFunction();
    EXPECT_NEAR(ProfilerFactory::GetProfiler("PhysicsFixedUpdate")->ElapsedMilliseconds(), 2, 1e-6);
}

TEST_F(ProfilerTest, WritesFrameTimesOfBattle) {
    auto& analyzer = SceneObject::Create("Entry").AddComponent<FrameAnalyzer>();
    RunFrames(2);
    analyzer.DumpFrameDataToLog("Empty");
    EXPECT_EQ(Read("FrameData_Empty_0.txt"), "");

    // Each line contains the length of a frame in seconds and the frame rate, as an integer. Without any time between
    // two frames, the rate is the highest integer.
    analyzer.m_bStartRecord = true;
    for (const float length : {0.02f, 1.5f, 1.0f / 60, 0.0f}) RunFrames(1, length);
    analyzer.DumpFrameDataToLog("Desert");
    EXPECT_EQ(Read("FrameData_Desert_1.txt"), "0.02,50\n1.5,0\n0.016666668,59\n0,4294967295\n");

    // Only the last 10,000 frames are kept.
    constexpr int kMaxFrames = 10'000;
    RunFrames(kMaxFrames, 0.02f);
    analyzer.DumpFrameDataToLog("Desert");
    EXPECT_EQ(std::ranges::count(Read("FrameData_Desert_2.txt"), '\n'), kMaxFrames);
}

TEST_F(ProfilerTest, WritesMemorySnapshot) {
    auto& runner = SceneObject::Create("Entry").AddComponent<FrameAnalyzer>();
    clock.SetWall(0);
    runner.StartCoroutine(SnapshotMemory::TakeSnapshot());
    RunFrames(1, 0);
    const std::string path = Folders::PersistentData() + "/116444736000000000.snap";
    EXPECT_THAT(Files::Read(path).value_or(""), HasSubstr("FrameAnalyzer 1"));
}

TEST(FloatRollingAverage, CoversOnlyItsWindow) {
    FloatRollingAverage rolling(3);
    for (const float value : {5.0f, 1.0f, 3.0f}) rolling.Update(value);
    EXPECT_THAT((std::vector{rolling.min, rolling.max, rolling.average}), ElementsAre(0, 5, 3));
    rolling.Update(2);
    EXPECT_THAT((std::vector{rolling.min, rolling.max, rolling.average, rolling.latest}), ElementsAre(1, 3, 2, 2));
    EXPECT_NEAR(rolling.stdDeviation, 0.8165, 1e-4);
    rolling.Reset();
    EXPECT_EQ(rolling.GetData().Count(), 0);
    EXPECT_EQ(rolling.max, 0);
}

TEST_F(ProfilerTest, WeightsSamplesByElapsedTime) {
    Time::SetFixedDeltaTime(0.25f);
    Time::SetMaximumDeltaTime(10);
    WeightedTimedMovingAverage average(/*inDuration=*/1);
    // After a quarter of the average's duration, a sample counts a quarter. The average was 0.
    RunFrames(1, 0.25f);
    average.Update(8);
    EXPECT_FLOAT_EQ(average.GetValue(), 8 * 0.25f);
    average.Update(100);
    average.UpdatePerSecond(100);
    EXPECT_FLOAT_EQ(average.GetValue(), 8 * 0.25f) << "samples should not count if no time has passed";
    // After more than its duration, the sample replaces the average. `UpdatePerSecond` divides it by the elapsed time.
    RunFrames(1, 2);
    average.UpdatePerSecond(6);
    EXPECT_FLOAT_EQ(average.GetValue(), 6 / 2.0f);
}

}  // namespace Quillory
