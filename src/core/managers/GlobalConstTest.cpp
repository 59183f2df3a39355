#include "core/managers/GlobalConst.h"

#include "core/managers/PlayerPrefsManager.h"
#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "engine/files/Preferences.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

using GlobalConstTest = GameTest;

TEST_F(GlobalConstTest, ReadsAndWritesGraphicsSettings) {
    // Nothing has been stored yet, so all settings get their lowest values.
    auto& settings = Runtime::State<GlobalConst>();
    settings.CurQuality = QualityEnum::ULTRA;
    settings.CurSSAO = 7;
    settings.LoadGraphicsSettingsFromPerfData();
    EXPECT_EQ(settings.CurQuality, QualityEnum::LOW);
    EXPECT_EQ(settings.CurFPS, FPSEnum::LOW);
    EXPECT_EQ(settings.CurSSAO, 0);

    // Levels are stored as indices. `ULTRA` is the last of four quality levels, and the last of five frame rates.
    settings = {};
    settings.CurQuality = QualityEnum::ULTRA;
    settings.CurFPS = FPSEnum::ULTRA;
    settings.CurFSR = 2;
    settings.SetGraphicsSettingsToPerfData();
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

TEST_F(GlobalConstTest, ClearsAllPreferencesExceptListedOnes) {
    // Each line of the list has the form "KEY:TYPE". The last three lines are invalid, so these keys aren't protected.
    Folders::SetApplicationData(Folders::PersistentData() + "/Data");
    Files::Write(Folders::ApplicationData() + "/Resources/CoverRetainPrefKeys.txt",
                 "volume:float\n\nname:string\nlowest:int\nabsent:int\nchanged:int\nodd:bool\na:b:c\nlone\n");
    PlayerPrefsManager manager;
    EXPECT_TRUE(manager.Init());
    Preferences::SetFloat("volume", 0.5f);
    Preferences::SetString("name", "");
    Preferences::SetInt("lowest", INT32_MIN);
    Preferences::SetFloat("changed", 1.5f);  // The list says that it is an integer.
    for (const char* key : {"odd", "a", "lone", "other"}) Preferences::SetInt(key, 1);

    manager.ClearPrefsExceptRetain();
    EXPECT_EQ(Preferences::GetFloat("volume"), 0.5f);
    EXPECT_TRUE(Preferences::HasKey("name"));
    EXPECT_EQ(Preferences::GetInt("lowest"), INT32_MIN);
    for (const char* key : {"changed", "odd", "a", "lone", "other", "absent"}) {
        EXPECT_FALSE(Preferences::HasKey(key)) << key;
    }

    // `Terminate` forgets the list.
    manager.Terminate();
    manager.ClearPrefsExceptRetain();
    EXPECT_FALSE(Preferences::HasKey("volume"));
}

}  // namespace Quillory
