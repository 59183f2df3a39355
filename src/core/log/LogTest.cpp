/*
 * Tests both ends of error logging: the per-minute files of `LogManager`, and `OutLog`, which
 * passes errors on to telemetry. The fixture fixes the time, the time zone and the device model,
 * so file names are predictable. `StartReporting` puts a recording function in place of telemetry
 * and collects the posted texts in `posts`. Tests that log errors on purpose take them out with
 * `TakeErrors`.
 */
#include "core/CoreServices.h"
#include "core/Settings.h"
#include "core/log/GameCoreLogHandler.h"
#include "core/log/LogManager.h"
#include "core/log/OutLog.h"
#include "core/strings/Utf16.h"
#include "core/util/LogFunctions.h"
#include "engine/application/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

using namespace ::testing;

class LogTest : public GameTest {
protected:
    // Sets what a log file name depends on. With UTC, the hour is 9 on every machine, and the
    // slash in the model must become an underscore. The clock stands one second before the next
    // minute.
    LogTest() {
        ::setenv("TZ", "UTC0", 1);
        ::tzset();
        Application::Current().device.model = "A/B 7";
        clock.SetWall(1'709'629'679'000);  // 2024-03-05 09:07:59
        Folders::SetApplicationData(folder + "/installed");
    }

    /// Starts the `OutLog`, and records the errors that it posts.
    void StartReporting() {
        Runtime::State<CoreServices>().telemetry = [this](int event, const std::string& tag,
                                                          const TelemetryProperties& all) {
            // Equals `ERROR_REPORT` in "OutLog.cpp", which is local to that file.
            constexpr int kErrorEvent = 43;
            EXPECT_EQ(event, kErrorEvent);
            EXPECT_EQ(tag, "Error");
            posts.push_back(all.at("logString"));
            // Runs inside `OutLog::HandleLog` while `mReporting` is set, so `OutLog` must ignore
            // this error.
            if (logsWhilePosting) Debug::LogError("while posting");
        };
        SceneObject::Create("Launcher").AddComponent<OutLog>();
        // `OutLog` subscribes to the log in `Start`, so errors logged before this frame would not
        // be posted.
        RunFrames(1);
    }

    const std::string folder = Folders::PersistentData();
    std::vector<std::string> posts;
    /// Whether posting an error logs another one.
    bool logsWhilePosting = false;
};

TEST_F(LogTest, WritesNothingByDefault) {
    LogManager::Log("off");
    EXPECT_FALSE(Files::FolderExists(folder + "/Log"));
}

TEST_F(LogTest, WritesOneFilePerMinuteIfEnabled) {
    // The device model is "A/B 7", and the time is 2024-03-05 09:07:59. Both are part of the file name.
    Settings::Set("log-file", "yes");
    LogManager::Log("é");
    // 09:07:59 plus 1.5 seconds is 09:08:00.5, so "b" goes to a second file.
    clock.Advance(1.5);  // The next minute begins.
    LogManager::Log("b");
    EXPECT_THAT(Files::List(folder + "/Log"), ElementsAre("2024-03-05 9_07_A_B 7.txt", "2024-03-05 9_08_A_B 7.txt"));
    // "0:\t***é\n" in UTF-16. Each line starts with the seconds since the start of the game and three asterisks.
    const std::string line("0\0:\0\t\0*\0*\0*\0\xE9\0\n\0", 16);
    // The 16 bytes are 8 UTF-16 units, low byte first, without a byte order mark.
    EXPECT_EQ(Files::Read(folder + "/Log/2024-03-05 9_07_A_B 7.txt"), line);
}

TEST_F(LogTest, CoreLogHandlerWritesToSameFile) {
    Settings::Set("log-file", "yes");
    LogManager::Log("b");
    GameCoreLogHandler handler;
    handler.LogFormat(LogLevel::Warning, &SceneObject::Create("Hero"), "{0} left", 3);
    handler.LogException(Error("lost"), nullptr);
    const std::string file = *Files::Read(LogManager::filePath());
    EXPECT_THAT(ToUtf8({reinterpret_cast<const char16_t*>(file.data()), file.size() / 2}),
                AllOf(HasSubstr("***b\n"), HasSubstr("***Warning:Hero - 3 left\n"), HasSubstr("***Error: lost\n")));
}

TEST_F(LogTest, UnwritableFileDoesNotStopGame) {
    Settings::Set("log-file", "yes");
    // A file named "Log" prevents the creation of the folder "Log".
    Files::Write(folder + "/Log", "in the way");
    StartReporting();
    EXPECT_NO_THROW(LogManager::Log("lost"));
    // `OutLog` posts the first failure and then writes to the log file itself, which can fail
    // again. That second error arrives while `mReporting` is set, so there is one post, but
    // possibly several logged errors.
    EXPECT_THAT(posts, ElementsAre(HasSubstr("Cannot create folder")));
    EXPECT_THAT(TakeErrors(), Each(StartsWith("Cannot create folder")));
}

TEST_F(LogTest, ReportsEachErrorOnce) {
    StartReporting();
    Debug::Log("log");
    Debug::LogWarning("warning");
    Debug::LogError("error");
    Debug::LogError("error");
    Debug::LogException(Error("error"), "Here");
    EXPECT_THAT(posts, ElementsAre("error", "error"))
        << "should post the two equal errors once, and then the exception, whose stack trace differs";

    logsWhilePosting = true;
    Debug::LogError("other");
    Debug::LogError("other");
    // The third post is the first "other". The second one is a duplicate.
    EXPECT_THAT(posts, SizeIs(3)) << "should not post errors that are logged while posting";
    TakeErrors();

    SceneObject::Find("Launcher")->DestroyImmediate();
    // A new text, so only the unsubscription in `OnDestroy` keeps it from being posted.
    Debug::LogError("later");
    EXPECT_THAT(posts, SizeIs(3));
    TakeErrors();
}

TEST_F(LogTest, ScriptErrorsGoToCrashLogIfListenerFails) {
    const std::string crashLog = folder + "/installed/Game/TXT/CrashLog.txt";
    Util::LogError("heard");
    EXPECT_FALSE(Files::Exists(crashLog));
    const LogHandler broken([](std::string_view, std::string_view, LogLevel) { throw Error("broken listener"); });
    Debug::Subscribe(broken);
    Util::LogError("a");
    Util::LogError("b");
    Debug::Unsubscribe(broken);
    // Each entry starts with the line break instead of ending with it, and lacks the colored
    // prefix that the log shows.
    EXPECT_EQ(Files::Read(crashLog), "\r\na\r\nb")
        << "should only contain the errors that the listener hasn't processed";
    EXPECT_THAT(TakeErrors(), Contains("<color=red><Lua></color>heard"));
}

TEST_F(LogTest, ScriptErrorsCanBeDisabled) {
    Util::EnableLogger(false);
    Util::LogError("unheard");
    Util::EnableLogger(true);
    EXPECT_THAT(TakeErrors(), IsEmpty());
}

}  // namespace Quillory
