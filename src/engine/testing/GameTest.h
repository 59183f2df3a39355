#pragma once

#include <gmock/gmock.h>
#include <unistd.h>

#include "engine/base/Clock.h"
#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"
#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "engine/jobs/Jobs.h"
#include "engine/scene/FrameLoop.h"
#include "engine/testing/TestFolder.h"

namespace Quillory {

/// Base class for tests that run the game: headless, with a fake clock, fresh state and an empty folder for persistent
/// data. Each logged error fails the test, unless the test retrieves the error with `TakeErrors`.
class GameTest : public ::testing::Test, public Tracked {
protected:
    GameTest() {
        Jobs::UseThreads(false);
        Clock::Use(&clock);
        Debug::SetConsoleOutput(false);
        Debug::Subscribe(Bind<void(std::string_view, std::string_view, LogLevel), &GameTest::OnLog>(this));
        Folders::SetPersistentData(mFolder);
    }
    /// Ends the game before the members of the test are destroyed. Overrides must call this.
    void TearDown() override {
        FrameLoop::Shutdown();
        EXPECT_THAT(mErrors, ::testing::IsEmpty());
        Runtime::Reset();
        Files::Delete(mFolder);
        Debug::SetConsoleOutput(true);
        Clock::Use(nullptr);
    }

    void RunFrames(int count, float length = 1.0f / 30) {
        for (int i = 0; i < count; ++i) {
            clock.Advance(length);
            FrameLoop::RunFrame(length);
        }
    }

    /// Runs frames until `test` returns true, for tests that wait for real sockets or threads. Returns false after 20
    /// seconds of real time.
    template <class Test>
    bool RunUntil(Test&& test, float length = 1.0f / 30) {
        for (int i = 0; i < 20'000; ++i) {
            if (test()) return true;
            RunFrames(1, length);
            ::usleep(1000);
        }
        return test();
    }

    /// Returns the errors and exceptions logged since the last call.
    std::vector<std::string> TakeErrors() { return std::exchange(mErrors, {}); }
    std::vector<std::string> TakeWarnings() { return std::exchange(mWarnings, {}); }
    std::vector<std::string> TakeLog() { return std::exchange(mLog, {}); }

    FakeClock clock;

private:
    void OnLog(std::string_view text, std::string_view, LogLevel level) {
        auto& lines = level == LogLevel::Log ? mLog : level == LogLevel::Warning ? mWarnings : mErrors;
        lines.emplace_back(text);
    }

    const std::string mFolder = MakeTestFolder();
    std::vector<std::string> mErrors, mWarnings, mLog;
};

}  // namespace Quillory
