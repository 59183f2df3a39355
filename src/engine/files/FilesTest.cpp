#include "engine/files/Files.h"

#include <filesystem>
#include <sys/resource.h>

#include "engine/content/ObjectTemplate.h"
#include "engine/content/Resources.h"
#include "engine/files/Folders.h"
#include "engine/files/Preferences.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

using namespace ::testing;

class FilesTest : public GameTest {
protected:
    const std::string folder = Folders::PersistentData();
};

TEST_F(FilesTest, WritesWholeFileAndLeavesNoTemporaryFile) {
    const std::string path = folder + "/a/b/file";
    const std::string bytes("x\0y\n", 4);
    EXPECT_TRUE(Files::Write(path, std::string(100'000, 'z')));
    EXPECT_EQ(Files::Read(path)->size(), 100'000u);
    EXPECT_TRUE(Files::Write(path, bytes));
    EXPECT_TRUE(Files::Append(path, "end"));
    EXPECT_EQ(Files::Read(path), bytes + "end");
    EXPECT_THAT(Files::List(folder + "/a/b"), ElementsAre("file"));
    EXPECT_TRUE(Files::Delete(folder + "/a"));
    EXPECT_FALSE(Files::FolderExists(folder + "/a"));
    EXPECT_EQ(Files::Read(path), std::nullopt);
}

TEST_F(FilesTest, ReportsErrorAndKeepsOldFile) {
    ASSERT_TRUE(Files::Write(folder + "/old/kept", "kept"));
    // The first path is an existing folder. In the second path, "kept" is a file instead of a folder.
    EXPECT_FALSE(Files::Write(folder + "/old", "new"));
    EXPECT_FALSE(Files::Write(folder + "/old/kept/below", "new"));
    EXPECT_FALSE(Files::Read(folder + "/old"));
    EXPECT_EQ(Files::Read(folder + "/old/kept"), "kept");
    EXPECT_THAT(Files::List(folder), ElementsAre("old"));
    EXPECT_THAT(TakeErrors(), ElementsAre(StartsWith("Cannot write " + folder + "/old: "),
                                          StartsWith("Cannot create folder " + folder + "/old/kept: "),
                                          StartsWith("Cannot read " + folder + "/old: ")));
}

TEST_F(FilesTest, ReadsInstalledResources) {
    Folders::SetApplicationData(folder + "/installed/");
    Files::Write(folder + "/installed/Resources/List.txt", "a:int");
    EXPECT_EQ(Resources::Text("List"), "a:int");
    EXPECT_EQ(Resources::Text("Other"), std::nullopt);
    Files::Write(folder + "/installed/Resources/Root.txt", R"({"name": "Root"})");
    EXPECT_EQ(Resources::LoadTemplate("Root")->Instantiate().Name(), "Root(Clone)");
    EXPECT_EQ(Folders::StreamingAssets(), folder + "/installed/StreamingAssets");
}

/// Discards everything in memory, as if the program had been restarted.
static void Restart() {
    const std::string folder = Folders::PersistentData();
    Runtime::Reset();
    Folders::SetPersistentData(folder);
}

TEST_F(FilesTest, PreferencesKeepTheirTypesAfterRestart) {
    const std::string text("a\0\"\xff\n", 5);
    Preferences::SetInt("int", INT32_MIN);
    Preferences::SetFloat("float", 2);
    Preferences::SetFloat("least", std::numeric_limits<float>::denorm_min());
    Preferences::SetString("string", text);
    EXPECT_TRUE(Preferences::Save());
    Restart();
    EXPECT_EQ(Preferences::GetInt("int"), INT32_MIN);
    EXPECT_EQ(Preferences::GetFloat("float"), 2);
    EXPECT_EQ(Preferences::GetFloat("least"), std::numeric_limits<float>::denorm_min());
    EXPECT_EQ(Preferences::GetString("string", "?"), text);
    EXPECT_EQ(Preferences::GetInt("float", 7), 7) << "must return the default for a value of another type";
}

TEST_F(FilesTest, DeletedAndUnsavedPreferencesAreMissingAfterRestart) {
    Preferences::SetInt("saved", 1);
    Preferences::SetString("deleted", "");
    Preferences::DeleteKey("deleted");
    EXPECT_TRUE(Preferences::Save());
    Preferences::SetInt("unsaved", 1);
    Restart();
    EXPECT_FALSE(Preferences::HasKey("deleted"));
    EXPECT_FALSE(Preferences::HasKey("unsaved"));

    EXPECT_TRUE(Preferences::HasKey("saved"));
    Preferences::DeleteAll();
    EXPECT_FALSE(Preferences::HasKey("saved"));
}

TEST_F(FilesTest, PreferencesAreNotInSubfolder) {
    // Subfolders are cleared when a new version starts.
    Preferences::SetInt("int", 1);
    EXPECT_TRUE(Preferences::Save());
    EXPECT_THAT(Files::List(folder), ElementsAre("Preferences.json"));
}

TEST_F(FilesTest, PreferencesAreSavedWhenGamePausesOrEnds) {
    Preferences::SetInt("paused", 1);
    FrameLoop::Pause(true);
    Preferences::SetInt("lost", 1);
    Restart();
    Preferences::SetInt("ended", 1);
    FrameLoop::Quit();
    Restart();
    EXPECT_TRUE(Preferences::HasKey("paused"));
    EXPECT_FALSE(Preferences::HasKey("lost"));
    EXPECT_TRUE(Preferences::HasKey("ended"));
}

TEST_F(FilesTest, MalformedPreferencesAreReportedAndKept) {
    for (const char* broken : {"{\"a\":1", "[]", ""}) {
        Files::Write(folder + "/Preferences.json", broken);
        std::string heard;
        const LogHandler hear([&](std::string_view text, std::string_view, LogLevel) { heard = text; });
        Restart();
        Debug::Subscribe(hear);
        EXPECT_EQ(Preferences::GetInt("a", 5), 5);
        EXPECT_THAT(heard, StartsWith("Broken preferences"));
        EXPECT_EQ(Files::Read(folder + "/Preferences.json.broken"), broken);
        Debug::Unsubscribe(hear);
    }
}

/// Loads the preferences while the process can't open any more files.
static void FailToLoadPreferences() {
    rlimit usual{};
    getrlimit(RLIMIT_NOFILE, &usual);
    const rlimit none{0, usual.rlim_max};
    setrlimit(RLIMIT_NOFILE, &none);
    EXPECT_FALSE(Preferences::HasKey("DeviceId"));
    setrlimit(RLIMIT_NOFILE, &usual);
}

TEST_F(FilesTest, UnreadablePreferencesStayUntilThereIsSomethingToSave) {
    const std::string path = folder + "/Preferences.json";
    Files::Write(path, R"({"DeviceId":"guest"})");
    Restart();
    FailToLoadPreferences();
    EXPECT_TRUE(Preferences::Save());
    EXPECT_TRUE(Files::Exists(path));

    for (int i = 0; i < 2; ++i) {
        Preferences::SetInt("new", i);
        EXPECT_TRUE(Preferences::Save());
        EXPECT_EQ(Files::Read(path + ".broken"), R"({"DeviceId":"guest"})") << "must keep a copy";
    }
    EXPECT_EQ(Files::Read(path), R"({"new":1})");
}

TEST_F(FilesTest, UnreadablePreferencesSurviveFailedSave) {
    const std::string path = folder + "/Preferences.json";
    Files::Write(path, R"({"DeviceId":"guest"})");
    Restart();
    FailToLoadPreferences();

    // While there is a file in the place of the folder, nothing can be saved.
    std::filesystem::rename(folder, folder + "-away");
    Files::Write(folder, "");
    Preferences::SetInt("new", 1);
    EXPECT_FALSE(Preferences::Save());
    Files::Delete(folder);
    std::filesystem::rename(folder + "-away", folder);

    Preferences::SetInt("new", 2);
    EXPECT_TRUE(Preferences::Save());
    EXPECT_EQ(Files::Read(path + ".broken"), R"({"DeviceId":"guest"})");
}

TEST_F(FilesTest, FolderInPlaceOfPreferencesIsKept) {
    const std::string path = folder + "/Preferences.json";
    Files::Write(path + "/letter", "dear");
    Restart();
    Preferences::SetInt("new", 1);
    EXPECT_TRUE(Preferences::Save());
    EXPECT_EQ(Files::Read(path + ".broken/letter"), "dear");
}

}  // namespace Quillory
