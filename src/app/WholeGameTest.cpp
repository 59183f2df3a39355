#include <csignal>
#include <gmock/gmock.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>

#include "assets/update/VersionData.h"
#include "core/util/Hashes.h"
#include "engine/base/Format.h"
#include "engine/base/Runtime.h"
#include "engine/files/Files.h"
#include "platform/archive/testing/MakeZip.h"
#include "platform/http/testing/TestWebServer.h"

namespace Quillory {

using ::testing::HasSubstr;
using ::testing::Not;

namespace {

/// The packer and the game lie beside this program.
const std::string kPrograms = std::filesystem::read_symlink("/proc/self/exe").parent_path().string() + "/";

}  // namespace

/// Packs content and plays it as a user does: in a process of its own.
class WholeGameTest : public ::testing::Test {
protected:
    struct Run {
        int exitCode;
        std::string output;
    };

    ~WholeGameTest() override {
        Files::Delete(mFolder);
        Runtime::Reset();
    }

    /// A file that stands in for the sample game's.
    void Put(const std::string& path, const std::string& text) { Files::Write(mFolder + "/content/" + path, text); }
    /// A script that runs after the entry script.
    void PutMain(const std::string& script) {
        Put("TLua/Logic/LuaMain.lua", "require('Logic.Network') require('Logic.Stages')\n" + script);
    }

    static Run Call(const std::string& command) {
        Run run{-1, {}};
        FILE* pipe = ::popen(("timeout 60 " + command + " 2>&1").c_str(), "r");
        char block[4096];
        while (const size_t count = ::fread(block, 1, sizeof block, pipe)) run.output.append(block, count);
        run.exitCode = WEXITSTATUS(::pclose(pipe));
        return run;
    }

    Run Pack(const std::string& target) {
        Files::CreateFolder(mFolder + "/content");
        return Call(kPrograms + "tools/packer/packer " + mFolder + "/" + target + " content " + mFolder + "/content");
    }
    Run Play(const std::string& options = "") {
        const Run packed = Pack("installed");
        if (packed.exitCode != 0) return packed;
        return PlayPacked(options);
    }
    Run PlayPacked(const std::string& options = "") {
        return Call(Format("sh -c 'echo $$ > {0}/process; exec {1}game --headless --fast --frames 300 --installed {0}/installed "
                           "--data {0}/device {2}'", mFolder, kPrograms, options));
    }
    void Kill() const { ::kill(std::stoi(*Files::Read(mFolder + "/process")), SIGKILL); }

    const std::string mFolder = ::testing::TempDir() + "quillory-game-" + std::to_string(::getpid());
};

TEST_F(WholeGameTest, StartsAndEndsWithoutAnError) {
    const Run run = Play();
    EXPECT_EQ(run.exitCode, 0);
    EXPECT_THAT(run.output, HasSubstr("OnEnter\tStartupStage"));
    EXPECT_THAT(run.output, Not(HasSubstr("Error")));
    EXPECT_THAT(run.output, Not(HasSubstr("Exception")));
    EXPECT_EQ(PlayPacked().exitCode, 0) << "the second start finds what the first left";
}

TEST_F(WholeGameTest, TellsTheScriptsOfEachStage) {
    PutMain(R"(
        local OnAction = StageManager.OnAction
        StageManager.OnAction = function(action, name, ...)
            local first = select(1, ...)
            print("seen", action, name, action == "OnPrepare" and #select(2, ...) or select("#", ...), first == 7)
            return OnAction(action, name, ...)
        end
        local frames = 0
        Game.Update = function()
            frames = frames + 1
            if frames == 30 then
                Util.GetManager("StageManager"):SwitchToStage(StageManager.StageCreateConfig.New("MainStage", "Common.LuaStage", false), {7, "b"})
            elseif frames == 40 then
                Util.GetManager("StageManager"):SwitchBack()
            elseif frames == 50 then
                NotifyPopup = {Show = function(title, text, flag, code) print("asked", text, flag, code) end}
                Util.OnClickBack()
                Util.Quit()
            end
        end
        Game.OnQuit = function() print("the end") end)");
    const Run run = Play();
    EXPECT_EQ(run.exitCode, 0) << run.output;
    const char* const expected[] = {"seen\tOnPrepare\tMainStage\t2", "seen\tOnExit\tStartupStage\t0",
                                    "seen\tOnEnter\tMainStage\t2\ttrue", "seen\tOnExit\tMainStage\t0",
                                    "seen\tOnEnter\tStartupStage\t0", "asked\tDo you want to leave the game?\ttrue\tUtil.Quit()",
                                    "\nthe end\n"};
    size_t place = run.output.find("seen\tOnEnter\tStartupStage");
    for (const char* line : expected) {
        place = run.output.find(line, place);
        ASSERT_NE(place, run.output.npos) << line << "\n" << run.output;
    }
    EXPECT_EQ(run.output.find("\nthe end\n", place + 1), run.output.npos) << "the scripts hear of the quit once";
}

TEST_F(WholeGameTest, SpeaksTheLanguageOfTheDevice) {
    PutMain(R"(print(Util.GetManager("LocalizationManager"):Get("Quit_Game", "Common")))");
    EXPECT_THAT(Play("--set language=zh_CN").output, HasSubstr("要离开游戏吗？"));
}

TEST_F(WholeGameTest, SaysWhatIsWrongWithItsContent) {
    struct Case {
        const char* path;
        const char* text;
        const char* said;
        bool starts;
    };
    const Case cases[] = {
        {"TLua/Logic/LuaMain.lua", "local x = = 1", "Logic/LuaMain:1:", false},
        {"TLua/Script/Init.lua", "error('broken on purpose')", "broken on purpose", false},
        {"Profile/Window.xml", "<data><Window name='a'/></data>", "Profile/Window", true},
        {"Profile/SkillInfos.textproto", "# proto-message: CommonLangData\ntblId: 5", "Profile/SkillInfos", true},
        {"Prefab/UI2/Window/VersionUpdate/Entry.prefab", "{\"name\": \"Entry\", \"components\": [{\"class\": \"Ghost\"}]}", "Ghost", true},
    };
    for (const Case& entry : cases) {
        Put(entry.path, entry.text);
        const Run run = Play("--frames 100");
        EXPECT_THAT(run.output, HasSubstr(entry.said)) << entry.path;
        EXPECT_EQ(run.exitCode == 0, entry.starts) << entry.path << "\n" << run.output;
        Files::Delete(mFolder + "/content/" + entry.path);
    }
}

TEST_F(WholeGameTest, StopsWithoutItsBundles) {
    Pack("installed");
    const std::string bundles = mFolder + "/installed/StreamingAssets/AssetBundles/Android/";
    for (const char* missing : {"manifest.vessand", "Android", "assets/res/prefab/ui2/window/versionupdate/entry.vessand",
                                "assets/res/prefab/ui2/window/versionupdate/versionupdate.vessand"}) {
        std::filesystem::rename(bundles + missing, bundles + "gone");
        const Run run = PlayPacked();
        EXPECT_NE(run.exitCode, 0) << missing;
        EXPECT_THAT(run.output, HasSubstr("cannot start")) << missing;
        std::filesystem::rename(bundles + "gone", bundles + missing);
    }
}

TEST_F(WholeGameTest, RunsTheScriptsThatAnUpdateBrings) {
    ASSERT_EQ(Pack("installed").exitCode, 0);
    PutMain("print('new scripts')");
    ASSERT_EQ(Pack("next").exitCode, 0);
    const std::string folder = mFolder + "/next/StreamingAssets/AssetBundles/Android/";
    std::vector<ZipEntry> entries;
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
        if (file.is_regular_file()) entries.push_back({file.path().lexically_relative(folder), *Files::Read(file.path()), ""});
    }
    const std::string zip = MakeZip(entries);

    TestWebServer server;
    VersionData version;
    version.Read(*Files::Read("content/Version.xml"));
    version.SourceVersion = "1.0.0.6";
    server.Put("Version/Android/2.1.0/Version.xml", version.Print());
    server.Put("Version/Android/2.1.0/1.0.0.6/DlcZipsMd5.txt", "1.0.0.5_1.0.0.6.zip:" + Util::md5(zip));
    server.Put("Version/Android/2.1.0/1.0.0.6/1.0.0.5_1.0.0.6.zip", zip);
    std::atomic<int> requestsToLive = 0;
    server.onRequest = [&](const std::string&) {
        if (--requestsToLive == 0) Kill();
    };
    for (const int requests : {2, 4}) {
        requestsToLive = requests;
        EXPECT_EQ(PlayPacked("--set update-server=" + server.Url()).exitCode, 128 + SIGKILL);
    }
    const Run run = PlayPacked("--set update-server=" + server.Url());
    EXPECT_EQ(run.exitCode, 0) << run.output;
    EXPECT_THAT(run.output, HasSubstr("new scripts"));
    EXPECT_THAT(PlayPacked().output, HasSubstr("new scripts")) << "also without the server";
}

TEST_F(WholeGameTest, RefusesFoldersOfOthers) {
    Files::Write(mFolder + "/device/letter.txt", "dear");
    EXPECT_EQ(Play().exitCode, 2);
    EXPECT_EQ(Call(kPrograms + "game --data /").exitCode, 2);
    EXPECT_EQ(Call(kPrograms + "game --frames many").exitCode, 2);
    EXPECT_EQ(Files::Read(mFolder + "/device/letter.txt"), "dear");
}

}  // namespace Quillory
