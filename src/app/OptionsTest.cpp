#include "app/Options.h"

#include <filesystem>

#include "app/DeviceFolder.h"
#include "core/settings/Settings.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

using ::testing::HasSubstr;
using ::testing::StartsWith;

class OptionsTest : public GameTest {
protected:
    static Options Parse(std::vector<const char*> arguments) {
        arguments.insert(arguments.begin(), "game");
        return Options::Parse(static_cast<int>(arguments.size()), arguments.data());
    }
};

TEST_F(OptionsTest, ReadsTheCommandLine) {
    const Options options = Parse({"--headless", "--fast", "--frames", "300", "--data", "there", "--installed", "here",
                                   "--set", "update-server=http://a/?b=c", "--set", "language="});
    EXPECT_TRUE(options.headless && options.fast);
    EXPECT_EQ(options.frames, 300);
    EXPECT_EQ(options.data + options.installed + options.message, "therehere");
    EXPECT_EQ(Settings::Get("update-server"), "http://a/?b=c");
}

TEST_F(OptionsTest, SaysWhatIsWrong) {
    const std::pair<std::vector<const char*>, const char*> cases[] = {
        {{"--window"}, "Unknown option --window\n"},
        {{"300"}, "Unknown option 300\n"},
        {{"--fast", "--frames"}, "--frames needs a value\n"},
        {{"--frames", "0"}, "--frames needs a number above 0, not 0\n"},
        {{"--frames", "9e9"}, "--frames needs a number above 0, not 9e9\n"},
        {{"--set", "language"}, "--set needs NAME=VALUE, not language\n"},
        {{"--set", "colour=red"}, "No setting colour\n"}};
    for (const auto& [arguments, message] : cases) {
        const Options options = Parse(arguments);
        EXPECT_THAT(options.message, StartsWith(message));
        EXPECT_EQ(options.exitCode, 2);
    }
}

TEST_F(OptionsTest, HelpTellsOfEverySetting) {
    const Options options = Parse({"--help", "--nonsense"});
    EXPECT_EQ(options.exitCode, 0);
    for (const Settings::Entry& setting : Settings::All()) {
        EXPECT_THAT(options.message, HasSubstr("\n  " + std::string(setting.name) + " "));
    }
}

TEST_F(OptionsTest, DeviceFolderBelongsToTheGameAlone) {
    const std::string folder = Folders::PersistentData();
    EXPECT_EQ(ClaimDeviceFolder(folder + "/new"), "");
    EXPECT_EQ(std::filesystem::status(folder + "/new").permissions(), std::filesystem::perms::owner_all);
    Files::Write(folder + "/new/Log/text", "");
    EXPECT_EQ(ClaimDeviceFolder(folder + "/new"), "");

    Files::Write(folder + "/letters/dear", "");
    EXPECT_THAT(ClaimDeviceFolder(folder + "/letters"), HasSubstr("holds files of others"));
    ::setenv("HOME", (folder + "/new").c_str(), true);
    for (const std::string& notItsOwn : {std::string("/"), folder + "/new/."}) {
        EXPECT_THAT(ClaimDeviceFolder(notItsOwn), HasSubstr("cannot belong to the game alone"));
    }
}

}  // namespace Quillory
