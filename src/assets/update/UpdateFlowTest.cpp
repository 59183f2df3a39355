#include <csignal>
#include <sys/resource.h>

#include "assets/Utility.h"
#include "assets/testing/AssetTest.h"
#include "assets/update/PendingUpdate.h"
#include "assets/update/ResUpdateManager.h"
#include "assets/update/StateManagerSingle.h"
#include "assets/update/VersionUpdateUtil.h"
#include "core/util/Hashes.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/application/Application.h"
#include "platform/archive/testing/MakeZip.h"
#include "platform/http/testing/TestWebServer.h"

namespace Quillory {

namespace {

using ::testing::Contains;
using ::testing::HasSubstr;

constexpr const char* kScreen = R"({"name": "Update", "components": [{"class": "ResUpdateManager"}], "children": [
    {"name": "Text_Detection", "components": [{"class": "Text"}]},
    {"name": "Notice_popUp", "active": false, "children": [{"name": "Content", "children": [
        {"name": "Title", "components": [{"class": "Text"}]}, {"name": "SureBtn"}, {"name": "CancelBtn"}]}]}]})";

std::string VersionFile(const std::string& app, const std::string& resources, const std::string& url) {
    VersionData data;
    data.AppVersion = app;
    data.SourceVersion = resources;
    data.SourceUrl = url;
    return data.Print();
}

}  // namespace

class UpdateFlowTest : public AssetTest {
protected:
    UpdateFlowTest() {
        TestContent()
            .Bundle("assets/res/prefab/ui2/window/versionupdate/entry.vessand")
            .AddHidden("assets/res/prefab/ui2/window/versionupdate/entry.prefab", "template", R"({"name": "Entry"})")
            .Write();
        Files::Write(VersionUpdateUtil::VersionFileStreamingPath(), VersionFile("2.1.0", "1.0.0.5", server.Url()));
        Publish("2.1.0", "1.0.0.5");
    }

    /// What the server tells those with version 2.1.0, and its list of archives.
    void Publish(const std::string& app, const std::string& resources, const std::string& list = "") {
        server.Put("Version/Android/2.1.0/Version.xml", VersionFile(app, resources, server.Url()));
        server.Put("Version/Android/" + app + "/" + resources + "/DlcZipsMd5.txt", list);
    }
    void PublishArchive(const std::string& zip, const std::string& md5 = "") {
        Publish("2.1.0", "1.0.0.6", "1.0.0.5_1.0.0.6.zip:" + (md5.empty() ? Util::md5(zip) : md5) + "\n");
        server.Put("Version/Android/2.1.0/1.0.0.6/1.0.0.5_1.0.0.6.zip", zip);
    }

    void Start() { ObjectTemplate::Parse(kScreen, "Update")->Instantiate(); }
    /// Runs until the game was entered, or a question is there.
    bool RunToEnd() {
        EXPECT_TRUE(RunUntil([this] { return Entered() || Asking() || Application::Current().quitRequested; }));
        TakeWarnings();
        return Entered();
    }
    static bool Entered() { return SceneObject::Find("Entry"); }
    static VersionUpdateWindow* Window() {
        const auto& manager = VersionUpdateUtil::Get().resUpdateManager;
        return manager ? manager->versionUpdateWindow.get() : nullptr;
    }
    static bool Asking() { return Window() && Window()->IsAsking(); }
    static std::string Question() { return Window()->versionUpdateView.PopContent->text; }

    static std::string DeviceVersion() {
        VersionData data;
        data.Read(Files::Read(VersionUpdateUtil::VersionFilePersistentPath()).value_or(""));
        return data.SourceVersion;
    }
    static std::optional<std::string> Downloaded(const std::string& name) {
        return Files::Read(Utility::realPersistentDataPath() + name);
    }

    TestWebServer server;
    const std::string zip = MakeZip({{"new.vessand", std::string(50'000, 'n'), ""}, {"ui/other.vessand", "other", ""}});
};

TEST_F(UpdateFlowTest, EntersAtOnceWhenNothingIsNew) {
    Start();
    EXPECT_TRUE(RunToEnd());
    EXPECT_EQ(DeviceVersion(), "1.0.0.5");
    EXPECT_EQ(server.Requests().size(), 2u);
}

TEST_F(UpdateFlowTest, BringsANewVersion) {
    PublishArchive(zip);
    Start();
    EXPECT_TRUE(RunToEnd());
    EXPECT_EQ(DeviceVersion(), "1.0.0.6");
    EXPECT_EQ(Downloaded("new.vessand"), std::string(50'000, 'n'));
    EXPECT_EQ(Downloaded("ui/other.vessand"), "other");
    EXPECT_FALSE(Files::Exists(Folders::PersistentData() + "/Version/Android/2.1.0_1.0.0.5_1.0.0.6.zip"));
    EXPECT_FALSE(Files::FolderExists(Folders::PersistentData() + "/PendingUpdate"));
}

TEST_F(UpdateFlowTest, GoesOnWithADownloadThatBrokeOff) {
    const std::string large = MakeZip({{"new.vessand", std::string(50'000, 'n'), ""}, {"noise", zip + zip, ""}});
    for (const bool ignoreRanges : {false, true}) {
        Publish("2.1.0", "1.0.0.5");
        PublishArchive(large);
        server.ignoreRanges = ignoreRanges;
        server.breakAfter = static_cast<int>(large.size() / 2);
        if (!Window()) Start();
        else StateManagerSingle::Instance().TransitToState(StateEnum::VersionCheckState);
        EXPECT_FALSE(RunToEnd());
        EXPECT_EQ(Question(), "Download_Error_Content");
        EXPECT_EQ(TakeErrors().size(), 1u);

        server.breakAfter = -1;
        Window()->OnYes();
        EXPECT_TRUE(RunToEnd());
        EXPECT_EQ(DeviceVersion(), "1.0.0.6");
        EXPECT_EQ(Downloaded("new.vessand"), std::string(50'000, 'n'));

        // Back to the old version for the next round.
        SceneObject::Find("Entry")->DestroyImmediate();
        Files::Write(VersionUpdateUtil::VersionFilePersistentPath(), VersionFile("2.1.0", "1.0.0.5", server.Url()));
        Files::Delete(Utility::realPersistentDataPath());
    }
}

TEST_F(UpdateFlowTest, RefusesAnArchiveWithAnotherCheckSum) {
    PublishArchive(zip, std::string(32, '0'));
    Start();
    EXPECT_FALSE(RunToEnd());
    EXPECT_EQ(Question(), "TestingFileError_Content");
    Window()->OnNo();
    EXPECT_TRUE(RunToEnd());
    EXPECT_EQ(DeviceVersion(), "1.0.0.5");
    EXPECT_FALSE(Downloaded("new.vessand"));
}

TEST_F(UpdateFlowTest, KeepsTheOldFilesWhenTheDiskIsFull) {
    PublishArchive(MakeZip({{"new.vessand", std::string(300'000, 'n'), ""}}));
    Start();
    // The archive is small; what it holds does not fit.
    rlimit usual{};
    getrlimit(RLIMIT_FSIZE, &usual);
    std::signal(SIGXFSZ, SIG_IGN);
    const rlimit small{100'000, usual.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    EXPECT_FALSE(RunToEnd());
    setrlimit(RLIMIT_FSIZE, &usual);
    EXPECT_EQ(Question(), "decompression_Error");
    EXPECT_EQ(DeviceVersion(), "1.0.0.5");
    EXPECT_FALSE(Downloaded("new.vessand"));
    Window()->OnYes();
    EXPECT_TRUE(RunToEnd());
    EXPECT_EQ(DeviceVersion(), "1.0.0.6");
    EXPECT_EQ(server.Requests().back().substr(0, 4), "HEAD") << "the archive was still there";
}

TEST_F(UpdateFlowTest, OffersTheGameWithoutAServer) {
    server.silent = true;
    Start();
    EXPECT_FALSE(RunToEnd());
    EXPECT_EQ(Question(), "Download_Error_Content");
    server.silent = false;
    Window()->OnNo();
    EXPECT_TRUE(RunToEnd());
}

TEST_F(UpdateFlowTest, AsksForANewerApplication) {
    Publish("3.0.0", "1.0.0.5");
    Start();
    EXPECT_FALSE(RunToEnd());
    EXPECT_EQ(Question(), "Testing_Version_Content");
    Window()->OnNo();
    EXPECT_TRUE(Application::Current().quitRequested);
}

TEST_F(UpdateFlowTest, RefusesVersionsThatArePaths) {
    server.Put("Version/Android/2.1.0/Version.xml", VersionFile("2.1.0", "../../../etc", server.Url()));
    Start();
    EXPECT_FALSE(RunToEnd());
    EXPECT_EQ(TakeErrors().size(), 1u);
    EXPECT_EQ(Question(), "Download_Error_Content");
}

TEST_F(UpdateFlowTest, FinishesTheMovesThatAKilledProgramBegan) {
    VersionData next;
    next.Read(VersionFile("2.1.0", "1.0.0.6", ""));
    Files::Write(VersionUpdateUtil::VersionFilePersistentPath(), VersionFile("2.1.0", "1.0.0.5", ""));
    Files::Write(Utility::realPersistentDataPath() + "a", "old");

    // Killed while unpacking: nothing was marked as complete.
    Files::Write(PendingUpdate::Begin() + "/a", "ne");
    EXPECT_TRUE(PendingUpdate::Finish());
    EXPECT_EQ(Downloaded("a"), "old");
    EXPECT_EQ(DeviceVersion(), "1.0.0.5");

    // Killed after the first move.
    const std::string folder = PendingUpdate::Begin();
    Files::Write(folder + "/b", "new");
    ASSERT_TRUE(PendingUpdate::Complete(next));
    Files::Write(Utility::realPersistentDataPath() + "a", "new");
    EXPECT_TRUE(PendingUpdate::Finish());
    EXPECT_EQ(Downloaded("b"), "new");
    EXPECT_EQ(DeviceVersion(), "1.0.0.6");
    EXPECT_TRUE(PendingUpdate::Finish());
}

}  // namespace Quillory
