#include "core/managers/GlobalConst.h"

#include "core/managers/PlayerPrefsManager.h"
#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "engine/files/Preferences.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

using GlobalConstTest = GameTest;

TEST_F(GlobalConstTest, GraphicsSettingsAreLowestIfNothingIsStored) {
    auto& settings = Runtime::State<GlobalConst>();
    settings.CurQuality = QualityEnum::ULTRA;
    settings.CurSSAO = 7;
    settings.LoadGraphicsSettingsFromPerfData();
    EXPECT_EQ(settings.CurQuality, QualityEnum::LOW);
    EXPECT_EQ(settings.CurFPS, FPSEnum::LOW);
    EXPECT_EQ(settings.CurSSAO, 0);
}

TEST_F(GlobalConstTest, StoresAndLoadsGraphicsSettings) {
    auto& settings = Runtime::State<GlobalConst>();
    settings.CurQuality = QualityEnum::ULTRA;
    settings.CurFPS = FPSEnum::ULTRA;
    settings.CurFSR = 2;
    settings.SetGraphicsSettingsToPerfData();
    // Levels are stored as indices. `ULTRA` is the last of four quality levels, and the last of five frame rates.
    EXPECT_EQ(Preferences::GetInt("graphicSettingV2"), 3);
    EXPECT_EQ(Preferences::GetInt("fpsSetting"), 4);

    settings = {};
    settings.LoadGraphicsSettingsFromPerfData();
    EXPECT_EQ(settings.CurQuality, QualityEnum::ULTRA);
    EXPECT_EQ(settings.CurFPS, FPSEnum::ULTRA);
    EXPECT_EQ(settings.CurFSR, 2);
}

TEST_F(GlobalConstTest, ReplacesInvalidValuesWithLowest) {
    for (const int level : {-1, 4, 100}) EXPECT_EQ(GlobalConst::GetQualityEnumFromLv(level), QualityEnum::LOW);
    for (const int index : {-1, 5, 7}) EXPECT_EQ(GlobalConst::GetFPSEnumFromInt(index), FPSEnum::LOW);
    EXPECT_EQ(GlobalConst::GetQualityLvFromEnum(QualityEnum::NONE), -1);
    EXPECT_EQ(GlobalConst::GetFPSIntFromEnum(static_cast<FPSEnum>(31)), 0);
}

class PlayerPrefsManagerTest : public GameTest {
protected:
    /// Starts the manager with a list of the preferences to keep. Each line has the form "KEY:TYPE".
    void StartWithList(const std::string& lines) {
        Folders::SetApplicationData(Folders::PersistentData() + "/Data");
        Files::Write(Folders::ApplicationData() + "/Resources/CoverRetainPrefKeys.txt", lines);
        EXPECT_TRUE(manager.Init());
    }

    PlayerPrefsManager manager;
};

TEST_F(PlayerPrefsManagerTest, ClearsAllPreferencesExceptListedOnes) {
    StartWithList("volume:float\n\nname:string\nlowest:int\nabsent:int\n");
    Preferences::SetFloat("volume", 0.5f);
    Preferences::SetString("name", "");
    Preferences::SetInt("lowest", INT32_MIN);
    Preferences::SetInt("other", 1);

    manager.ClearPrefsExceptRetain();
    EXPECT_EQ(Preferences::GetFloat("volume"), 0.5f);
    EXPECT_TRUE(Preferences::HasKey("name"));
    EXPECT_EQ(Preferences::GetInt("lowest"), INT32_MIN);
    EXPECT_FALSE(Preferences::HasKey("other"));
    EXPECT_FALSE(Preferences::HasKey("absent"));
}

TEST_F(PlayerPrefsManagerTest, ClearsListedPreferenceOfAnotherType) {
    StartWithList("changed:int\n");
    Preferences::SetFloat("changed", 1.5f);
    manager.ClearPrefsExceptRetain();
    EXPECT_FALSE(Preferences::HasKey("changed"));
}

TEST_F(PlayerPrefsManagerTest, IgnoresInvalidLinesOfList) {
    StartWithList("volume:float\nodd:bool\na:b:c\nlone\n");
    Preferences::SetFloat("volume", 0.5f);
    for (const char* key : {"odd", "a", "lone"}) Preferences::SetInt(key, 1);
    manager.ClearPrefsExceptRetain();
    for (const char* key : {"odd", "a", "lone"}) EXPECT_FALSE(Preferences::HasKey(key)) << key;
    EXPECT_TRUE(Preferences::HasKey("volume"));
}

TEST_F(PlayerPrefsManagerTest, ForgetsListWhenTerminated) {
    StartWithList("volume:float\n");
    Preferences::SetFloat("volume", 0.5f);
    manager.Terminate();
    manager.ClearPrefsExceptRetain();
    EXPECT_FALSE(Preferences::HasKey("volume"));
}

}  // namespace Quillory
