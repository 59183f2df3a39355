#include "actions/config/ActionConfigManager.h"

#include "assets/Assets.h"
#include "assets/testing/AssetTest.h"
#include "core/managers/GlobalConst.h"

namespace Quillory {

class ActionConfigManagerTest : public AssetTest {
protected:
    void Start(std::vector<ActionEditorData> actions) {
        ActionDataConfigMap map;
        for (ActionEditorData& action : actions) map.actionDataCfgList.push_back({{}, std::move(action), "Tree"});
        WeaponRecoilCurvesConfig curves;
        curves.weaponRecoilCurves = {{.recoilCurveId = 3, .recoverSpeed = 1}, {.recoilCurveId = 3, .recoverSpeed = 2}};
        TestContent()
            .Bundle("data.vessand")
            .Add("Data/Action_Config", "data", PrintRecord(map))
            .Add("Data/WeaponRecoilCurves_Config", "data", PrintRecord(curves))
            .Write();
        StartAssets();
    }

    /// At low quality, action 7 can run twice at a time. At high quality, there is no limit (0).
    void StartWithLimitedAction() { Start({{.actionId = 7, .maxCountLow = 2, .maxCountHigh = 0}}); }
    /// If this returns true, action 7 counts as running until `ReleaseAction` is called.
    static bool TryToRun() { return ActionConfigManager::sharedInstance().GetActionDataConfig(7) != nullptr; }
    static QualityEnum& Quality() { return Runtime::State<GlobalConst>().CurQuality; }
};

TEST_F(ActionConfigManagerTest, LimitsRunningActionsByQuality) {
    StartWithLimitedAction();
    // At low quality, which is the default, two runs are the limit.
    ASSERT_TRUE(TryToRun());
    ASSERT_TRUE(TryToRun());
    EXPECT_FALSE(TryToRun());

    Quality() = QualityEnum::HIGH;
    EXPECT_TRUE(TryToRun());
    Quality() = QualityEnum::LOW;
    EXPECT_FALSE(TryToRun());
    ActionConfigManager::sharedInstance().ReleaseAction(7);
    EXPECT_TRUE(TryToRun()) << "the run at high quality should not count";
}

TEST_F(ActionConfigManagerTest, SuperfluousReleasesDoNotRaiseLimit) {
    StartWithLimitedAction();
    auto& manager = ActionConfigManager::sharedInstance();
    manager.ReleaseAction(7);
    ASSERT_TRUE(TryToRun());
    ASSERT_TRUE(TryToRun());
    EXPECT_FALSE(TryToRun());

    // Reset the counts of the two running actions, which are released later.
    manager.ClearActionCountDict();
    for (int i = 0; i < 3; ++i) manager.ReleaseAction(7);
    EXPECT_TRUE(TryToRun());
    for (int i = 0; i < 4; ++i) manager.ReleaseAction(7);
    EXPECT_TRUE(TryToRun());
    EXPECT_TRUE(TryToRun());
    EXPECT_FALSE(TryToRun());
}

TEST_F(ActionConfigManagerTest, FirstEntryOfIdCounts) {
    // The recoil curve 3 also occurs twice (see `Start`).
    Start({{.actionId = 7, .actionName = "first"}, {.actionId = 7}});
    auto& manager = ActionConfigManager::sharedInstance();
    ASSERT_NE(manager.FindActionDataConfig(7), nullptr);
    EXPECT_EQ(manager.FindActionDataConfig(7)->actionEditorData.actionName, "first");
    EXPECT_EQ(manager.GetWeaponRecoilCurveData(3)->recoverSpeed, 1);
    EXPECT_EQ(manager.GetWeaponRecoilCurveData(4), nullptr);
}

TEST_F(ActionConfigManagerTest, EntriesStayValidAfterScriptsReleaseAssets) {
    Start({{.actionId = 7, .actionName = "first"}});
    auto& manager = ActionConfigManager::sharedInstance();
    ASSERT_NE(manager.FindActionDataConfig(7), nullptr);
    ASSERT_NE(manager.GetWeaponRecoilCurveData(3), nullptr);
    // Release them even more often than they were loaded.
    for (const char* path : {manager.actionDataCfgResPath, manager.weaponRecoilCurvesCfgResPath}) {
        for (int i = 0; i < 3; ++i) Assets::Release(path);
    }
    RunFrames(3);
    ASSERT_FALSE(Assets::Find(manager.actionDataCfgResPath));
    EXPECT_EQ(manager.FindActionDataConfig(7)->actionEditorData.actionName, "first");
    EXPECT_EQ(manager.GetWeaponRecoilCurveData(3)->recoverSpeed, 1);
}

TEST_F(ActionConfigManagerTest, WithoutAssetThereAreNoActions) {
    TestContent().Write();
    StartAssets();
    EXPECT_EQ(ActionConfigManager::sharedInstance().GetActionDataConfig(1), nullptr);
    EXPECT_THAT(TakeErrors(), ::testing::Contains("ActionConfigManager Init Error!!!!!  actionDataConfigMap == null "
                                                  "actionDataCfgResPath: Data/Action_Config"));
}

}  // namespace Quillory
