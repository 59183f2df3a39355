#include "devtools/gm/Sample.h"

#include "battle/AISwitchComponent.h"
#include "battle/BattleHelpers.h"
#include "battle/actors/testing/ActorTest.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/weapons/OperatorControllerNew.h"
#include "devtools/console/UIDebugConsole.h"
#include "devtools/testtools/Hud.h"
#include "engine/application/Screen.h"
#include "engine/ui/testing/UIDriver.h"

namespace Quillory {

/// Shows the developer tools during a battle.
class SampleTest : public ActorTest {
protected:
    SampleTest() {
        Screen::SetSize(1920, 1080);
        Enter();
        SpawnPlayer();
        Folders::SetApplicationData("content");
        SceneObject& launcher = SceneObject::Create("Launcher");
        console = &launcher.AddComponent<DebugConsole>();
        launcher.AddComponent<Sample>();
        hud = &launcher.AddComponent<Hud>();
        RunFrames(2);
    }
    /// Returns the texts of all labels on the screen.
    static std::vector<std::string> Labels() {
        std::vector<std::string> texts;
        for (const GuiControl& control : Gui::Controls()) {
            if (control.kind == GuiControl::Kind::Label) texts.push_back(control.text);
        }
        return texts;
    }

    DebugConsole* console = nullptr;
    Hud* hud = nullptr;
    UIDriver ui{[this] { RunFrames(1); }};
};

TEST_F(SampleTest, ButtonsControlBattle) {
    // Turn the bots off or on.
    const AISwitchComponent& bots = *battle->aIModule().GetSingleEntity().aiSwtichComponent();
    const bool before = bots.Switch;
    EXPECT_TRUE(ui.TapControl(before ? "关闭AI" : "开启AI"));
    EXPECT_NE(bots.Switch, before);

    // Let the computer control the player.
    EXPECT_TRUE(ui.TapControl("托管AI"));
    EXPECT_TRUE(IsAutoBattle());
    TakeErrors();  // The test's tables have no bot for the player.

    // Show the recoil curve and the aiming area.
    EXPECT_TRUE(ui.TapControl("后坐力曲线"));
    EXPECT_TRUE(ui.TapControl("瞄准实际区域预览"));

    // Show the information about the match: its tag, the bots on the player's side ("c"), and those of the other camps.
    SceneInfoComponent& scene = *GetSceneInfo();
    scene.matchTagFlag = "tag";
    scene.selfCamp = 2;
    scene.AIInfo = {{1, {"a", "b"}}, {2, {"c"}}, {3, {"d"}}};
    EXPECT_TRUE(ui.TapControl("对局信息"));
    EXPECT_THAT(Labels(), ::testing::Contains(::testing::EndsWith("tag\n 友方：\nc敌方：\nabd")));
}

TEST_F(SampleTest, OpenConsoleHidesButtonsAndBattleHud) {
    SceneObject& battleHud = SceneObject::Create("GameHud(Clone)");
    EXPECT_TRUE(ui.TapControl("Open Console"));
    RunFrames(1);
    EXPECT_FALSE(battleHud.ActiveSelf());
    EXPECT_TRUE(Gui::Controls().empty());
    console->mainUI->OckClose();
    EXPECT_TRUE(battleHud.ActiveSelf());
}

TEST_F(SampleTest, PanelTunesAimUntilHidden) {
    hud->m_IsShowPanel = true;
    RunFrames(1);
    const bool before = OperatorControllerNew::Instance().moveAccelerateEnabled;
    EXPECT_TRUE(ui.TapControl("加速"));  // Turns the acceleration of the aim on or off.
    EXPECT_NE(OperatorControllerNew::Instance().moveAccelerateEnabled, before);
    EXPECT_TRUE(ui.TapControl("Hide"));
    EXPECT_FALSE(hud->m_IsShowPanel);

    // The panel's component can also change the resolution.
    hud->StartCoroutine(Hud::ChangeScreenResolution(800, /*ratio=*/0.5f));
    EXPECT_EQ(Screen::RequestedResolution(), (Resolution{800, 400}));
}

}  // namespace Quillory
