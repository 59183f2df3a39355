#include <thread>

#include "engine/testing/GameTest.h"

namespace Quillory {

using ::testing::ElementsAre;
using ::testing::IsEmpty;

class DebugTest : public GameTest {};

TEST_F(DebugTest, DeliversMessagesFromThreadsInNextFrame) {
    std::thread([] { Debug::LogError("from a thread: {0}", 7); }).join();
    EXPECT_THAT(TakeErrors(), IsEmpty());
    RunFrames(1);
    EXPECT_THAT(TakeErrors(), ElementsAre("from a thread: 7"));
}

TEST_F(DebugTest, FiltersByLevelButAlwaysReportsExceptions) {
    const auto logAll = [] {
        Debug::Log("log");
        Debug::LogWarning("warning");
        Debug::LogError("error");
        Debug::LogException(Error("exception"), "here");
    };
    Debug::SetFilter(LogLevel::Error);
    logAll();
    EXPECT_THAT(TakeErrors(), ElementsAre("error", "exception"));
    EXPECT_THAT(TakeWarnings(), IsEmpty());
    Debug::SetFilter(LogLevel::Log);
    logAll();
    EXPECT_THAT(TakeLog(), ElementsAre("log"));
    EXPECT_THAT(TakeWarnings(), ElementsAre("warning"));
    TakeErrors();
}

}  // namespace Quillory
