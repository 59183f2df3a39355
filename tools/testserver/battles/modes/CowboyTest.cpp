#include "battle/ActorHelpers.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/effects/EffectLevelManager.h"
#include "testserver/battles/modes/ModeTest.h"
#include "ui/hud/IngameWindowSerializer.h"

namespace Quillory {

class CowboyTest : public ModeTest {
protected:
    static constexpr int32_t kHat = 2002, kBox = 2005;
    /// Scale of the mini map: units per metre.
    static constexpr float kMapScale = 6;

    Vector3 PlaceOf(const std::string& path) const { return ObjectAt("Map/" + path).GetTransform().LocalPosition(); }
    size_t BoxMarkers() const { return ObjectAt("Map/Window/Ground/Boxes").GetTransform().ChildCount(); }
    /// Returns how many effects with this template are playing.
    static size_t LiveEffects(const char* effect) { return EffectLevelManager::sharedInstance()->LiveCount(effect); }
    /// Starts a battle of five players, who form three teams: 1 (the local player) and 4, 2 (`kEnemy`) and 5, and 3
    /// (`kSingle`) alone.
    [[nodiscard]] bool EnterPairs() {
        server.options.puppets = 4;
        return EnterMode(kCowboyPairs, "IngameCowBattleWindow");
    }
    static constexpr int32_t kSingle = 3;
    /// Adds points to the score of the actor's team.
    void AddPoints(int32_t actor, int32_t points) {
        Room().AddScore(*Room().Find(actor), points);
        Play(0.2f);
    }
};

TEST_F(CowboyTest, MiniMapShowsPlayerHatAndBoxes) {
    ASSERT_TRUE(EnterMode(kCowboys, "IngameCowBattleWindow"));
    // The player starts at x = -25 and faces the hat, along the x axis. The map moves so that the player stays in its
    // centre, and the player's icon points to the right.
    constexpr float kStart = -25, kPointsRight = 270;
    EXPECT_NEAR(PlaceOf("Window/Ground").x, -kStart * kMapScale, 1);
    EXPECT_NEAR(ObjectAt("Map/Player").GetTransform().LocalEulerAngles().z, kPointsRight, 1);

    // The hat is beyond the edge of the map, so an arrow at its right edge points to it. In the image, the arrow
    // already points 130 degrees clockwise from the top, so it is rotated by that much less.
    constexpr float kRightEdge = 100, kDirectionInImage = 130;
    EXPECT_NEAR(PlaceOf("ToHat").x, kRightEdge, 1);
    EXPECT_NEAR(ObjectAt("Map/ToHat/Arrow").GetTransform().EulerAngles().z, kPointsRight + kDirectionInImage - 360, 2);

    EXPECT_EQ(BoxMarkers(), 4u);
    RaiseEvent(Quillory_ECS_UI_MysteriousBox, [this](EvtParam& box) { box.eParam = &EntityOf(IndexOfItem(kBox)); });
    EXPECT_EQ(BoxMarkers(), 4u) << "a box announced twice should have one marker";
    ASSERT_TRUE(StepOnto(kBox));
    EXPECT_EQ(BoxMarkers(), 3u);
}

TEST_F(CowboyTest, HatIsWornScoresAndIsLostAtDeath) {
    ASSERT_TRUE(EnterMode(kCowboys, "IngameCowBattleWindow"));
    EXPECT_EQ(LiveEffects("Prefab/GFX/HatSign"), 1u) << "a sign should mark the hat in the scene";

    RecordEventTexts(Quillory_ECS_UI_ShowGuideTip);
    ASSERT_TRUE(StepOnto(kHat));
    EXPECT_THAT(eventTexts, ::testing::ElementsAre("The hat scores while you live"));
    EXPECT_TRUE(HasState(LocalPlayer(), State::CowBoy));
    EXPECT_EQ(LiveEffects("Model/Thing/Hat"), 1u);
    EXPECT_EQ(LiveEffects("Prefab/GFX/HatSign"), 0u);
    EXPECT_TRUE(IsMovedOffScreen(ObjectAt("Map/ToHat").GetTransform()));

    // The hat's marker moves with the player. The hat earns a point per second.
    PlacePlayer({21, 0, 10});
    ASSERT_TRUE(PlayUntil([this] { return TextAt("ScoreBG/Score_Alpha/ScoreNum") == "2"; }, 3));
    EXPECT_EQ(TextAt("ScoreBG/Score_Alpha/RankNum"), "No. 1");
    EXPECT_NEAR(PlaceOf("Window/Ground/Hat").x, 21 * kMapScale, 4);

    // The player dies. The hat stays there.
    Kill(kEnemy, kPlayer);
    Play(0.5f);
    EXPECT_FALSE(HasState(LocalPlayer(), State::CowBoy));
    EXPECT_EQ(LiveEffects("Model/Thing/Hat"), 0u);
    EXPECT_NEAR(PlaceOf("Window/Ground/Hat").y, 10 * kMapScale, 1);
    EXPECT_EQ(ObjectAt<CanvasGroup>("ScoreBG/Score_Alpha").Alpha(), 0);
    EXPECT_TRUE(PlayUntil([this] { return eventTexts.back() == "Get the hat"; }, 4));
}

TEST_F(CowboyTest, TenPlayersStartApart) {
    server.options.puppets = 9;
    ASSERT_TRUE(EnterBattle(kCowboys));
    std::vector<Vector3> taken;
    for (const auto& [index, actor] : Room().actors) {
        if (!actor.IsRole()) continue;
        for (const Vector3& position : taken) EXPECT_GT(Distance(position, actor.spawnPosition), 1) << index;
        taken.push_back(actor.spawnPosition);
    }
}

TEST_F(CowboyTest, BoardRanksTeamsAndAnnouncesLeaders) {
    ASSERT_TRUE(EnterPairs());
    // This name looks like a placeholder.
    IngameWindowSerializer::IngameModelSerialize().players->UpdatePlayerInfo(kSingle, "{0}");
    RecordEventTexts(Quillory_ECS_UI_ShowMilestoneTip);
    EXPECT_EQ(TextAt("Board/Row1/Name2"), "Player 4") << "the lower camp should be first if scores are equal";
    EXPECT_FALSE(ObjectAt("Board/More/Row4").ActiveSelf());

    // From 20 points on, each new leader is announced. The text is a format string, so the braces in the name are
    // doubled.
    AddPoints(kEnemy, 20);
    AddPoints(kEnemy, 1);
    AddPoints(kSingle, 22);
    EXPECT_THAT(eventTexts, ::testing::ElementsAre("Player 2 and Player 5 lead with 20!", "{{0}} leads with 22!"));
    EXPECT_EQ(TextAt("Board/Row1/Name1"), "{0}");
    EXPECT_EQ(TextAt("Board/Row1/Name2"), "");
}

TEST_F(CowboyTest, FoldedBoardOnlyUpdatesLeader) {
    ASSERT_TRUE(EnterPairs());
    AddPoints(kEnemy, 21);
    AddPoints(kSingle, 22);
    // The rank of the player's own team has a special material.
    EXPECT_TRUE(ObjectAt<Label>("Board/More/Row3/RankNum").OwnMaterial());
    EXPECT_EQ(TextAt("ScoreBG/Score_Alpha/RankNum"), "No. 3");

    ASSERT_TRUE(ui.Tap(window + "/DynamicRoot/Board/FoldTeams"));
    AddPoints(kPlayer, 25);
    EXPECT_EQ(TextAt("Board/Row1/Score"), "25");
    EXPECT_EQ(TextAt("Board/More/Row2/Score"), "21") << "should still be the score of player 2's team";

    ASSERT_TRUE(ui.Tap(window + "/DynamicRoot/Board/Unfold"));
    EXPECT_EQ(TextAt("Board/More/Row2/Score"), "22") << "should be the score of player 3";
    EXPECT_FALSE(ObjectAt<Label>("Board/More/Row3/RankNum").OwnMaterial())
        << "the player's team is now in the first row";
}

}  // namespace Quillory
