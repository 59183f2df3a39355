#include "core/util/StoredStrings.h"
#include "engine/ui/layout/LineLayouts.h"
#include "testserver/battles/info/InfoTest.h"
#include "ui/battleinfo/death/ChooseItemComponent.h"
#include "ui/battleinfo/opening/BeginInformationController.h"
#include "ui/battleinfo/scoreboard/PlayerIconInformation.h"
#include "ui/battleinfo/scoreboard/ResultModels.h"
#include "ui/battleinfo/settings/SettingControllers.h"
#include "ui/hud/IngameWindowSerializer.h"

namespace Quillory {

/// Tests of UI classes that aren't used by the sample game, only by other games' templates and scripts.
class InfoClassesTest : public InfoTest {
protected:
    static constexpr float kHeight = 50;

    static RectTransform& Box(const char* name, Transform* parent, float width) {
        SceneObject& object = SceneObject::Create(name);
        auto& rect = object.GetOrAddComponent<RectTransform>();
        object.GetTransform().SetParent(parent, false);
        rect.SetSizeDelta({width, kHeight});
        return rect;
    }
};

TEST_F(InfoClassesTest, ListScrollsToChoiceOnceItHasWidth) {
    constexpr float kViewWidth = 200, kContentWidth = 600;
    RectTransform& view = Box("View", nullptr, kViewWidth);
    RectTransform& content = Box("Content", &view.GetTransform(), 0);
    view.Object().AddComponent<ScrollRect>();
    SceneObject* items[4];
    for (auto*& item : items) item = &Box("Item", &content.GetTransform(), 100).Object();
    ChooseItemComponent list(view.Object(), content, nullptr);

    // Choose the third item. The list can't scroll to it yet, because the content still has no width.
    EXPECT_TRUE(list.SetCurrent(items[2], /*force=*/false));
    EXPECT_FALSE(list.SetCurrent(items[2], /*force=*/false)) << "the item is already chosen";
    list.AutoSetContentPosByCurrent();

    // Now the content has a width, and the list catches up.
    content.SetSizeDelta({kContentWidth, kHeight});
    list.UpdateForAutoSetPos();

    // Scrolling moves the content to the left. For the third of four items, it is three quarters of the way to the end.
    const float end = kContentWidth - kViewWidth;
    EXPECT_FLOAT_EQ(content.AnchoredPosition().x, -end * 3 / 4);
}

TEST_F(InfoClassesTest, FrameFitsRemainingIcons) {
    RectTransform& frame = Box("Frame", nullptr, 10);
    RectTransform& group = Box("Group", &frame.GetTransform(), 10);
    group.Object().AddComponent<RowLayout>();
    // There is an icon for each of four players, but only three take part. Next to the icons, the frame has fixed
    // margins.
    constexpr int kIconWidth = 100, kPlayers = 3, kMargins = 300;
    for (int i = 0; i < kPlayers + 1; ++i) Box("Icon", &group.GetTransform(), kIconWidth);
    auto& icons = frame.Object().AddComponent<PlayerIconInformation>();
    icons.m_Rect = &frame;
    icons.m_IconGroup = &group.Object();
    icons.CreateView(frame.Object());
    BeginInformationController::HideExtraNode(icons.m_NodeTransform, kPlayers);
    icons.InitBGSize();
    EXPECT_EQ(frame.SizeDelta(), Vector2(kPlayers * kIconWidth + kMargins, kHeight));
}

TEST_F(InfoClassesTest, CampKeepsItsFirstTeam) {
    GameOverModel result;
    result.AddCampTeam(2, 7);
    result.AddCampTeam(1, 8);
    result.AddCampTeam(2, 9);
    ASSERT_EQ(result.TeamsData.size(), 2u);
    EXPECT_EQ(result.GetCampTeam(2)->MvpIndex, 7);
    EXPECT_EQ(result.GetCampTeam(1), &result.TeamsData[1]);
    EXPECT_EQ(result.GetCampTeam(3), nullptr);
}

TEST_F(InfoClassesTest, PlayersAreGroupedByOwnCampAndDefaultLayoutMayBeMissing) {
    // The local player and a teammate are in camp 2, and one enemy is in camp 1. The player's own camp is always blue.
    server.options.firstCamp = 2;
    server.options.puppets = 2;
    ASSERT_TRUE(EnterBattle());
    BeginInformationController opening(IngameWindowSerializer::IngameModelSerialize().players,
                                       /*isSingleBattle=*/false);
    opening.SetGroup();
    EXPECT_EQ(opening.m_bluePlayers.size(), 2u);
    EXPECT_EQ(opening.m_redPlayers.at(0)->PlayerIndex, kEnemy);

    // The game itself never creates the file that contains the default layout of the buttons.
    EXPECT_FALSE(SettingController::_onOpenSettings());
    FileDataManager::sharedInstance().WriteFile(Folders::PersistentData(), "DefaultTemplate", "json", "{}");
    EXPECT_EQ(SettingController::_onOpenSettings(), "{}");
}

}  // namespace Quillory
