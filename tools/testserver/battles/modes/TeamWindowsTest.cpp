#include "battle/BattleWorld.h"
#include "battle/actors/boards/DropEntityRefreshInfo.h"
#include "battle/events/ScoreEvents.h"
#include "testserver/battles/modes/ModeTest.h"
#include "ui/hud/IngameWindowSerializer.h"
#include "ui/hud/common/IngamePlayerInfoView.h"

namespace Quillory {

using ::testing::ElementsAre;

class TeamWindowsTest : public ModeTest {
protected:
    static constexpr int32_t kFish = 2001;
    static constexpr int32_t kOwnCamp = 1, kEnemyCamp = 2;

    static void Score(int32_t camp, int32_t score) { RaiseEvent(GameScoreChangeEvent{camp, score}); }
    Color ColorAt(const std::string& path) const { return ObjectAt<Graphic>(path).GetColor(); }
    /// Returns the positions of the dials that count down to the next fish. Unused dials are far away.
    static std::vector<Vector3> VisibleDials() {
        std::vector<Vector3> positions;
        for (const auto* dial : SceneObject::FindObjectsOfType<DropEntityRefreshInfo>()) {
            const Vector3 position = dial->GetTransform().Position();
            const bool isOnMap = position.Length() < 100;
            if (isOnMap) positions.push_back(position);
        }
        return positions;
    }
    void ShowAgain() const { Manager::Get<UIManager>()->ShowWindow(window, /*auto_animation=*/false); }
};

TEST_F(TeamWindowsTest, FishAreCarriedAndDropped) {
    ASSERT_TRUE(EnterMode(kFishing, "IngameDropEntityWindow"));
    // There is a cell for each player. It shows how many fish the player carries. From three fish on, the
    // number of the player with the most is highlighted.
    EXPECT_TRUE(ObjectAt("Cells/Red1").ActiveSelf());
    EXPECT_FALSE(ObjectAt("Cells/Red2").ActiveSelf());
    const auto& cell = ObjectAt<IngamePlayerInfoView>("Cells/Blue1");
    for (const int carried : {1, 2, 3}) {
        ASSERT_TRUE(StepOnto(kFish));
        EXPECT_EQ(TextAt("FishScores/Fish"), std::to_string(carried));
        EXPECT_EQ(ColorAt("Cells/Blue1/Count") == cell.m_kTargetNum_HigentColor, carried == 3);
    }
    EXPECT_EQ(TextAt("ScoreBar/Team_Blue/Coin_Icon/Coin_Num"), "3");
    constexpr float kTargetScore = 10;
    EXPECT_FLOAT_EQ(ObjectAt<Image>("ScoreBar/Team_Blue/Bar").FillAmount(), 3 / kTargetScore);

    // The player dies and drops all three fish.
    const size_t actors = Room().actors.size();
    Kill(kEnemy, kPlayer);
    EXPECT_EQ(Room().actors.size(), actors + 3);
    Play(0.5f);
    EXPECT_EQ(TextAt("Cells/Blue1/Count"), "0");
    EXPECT_TRUE(IsActive(cell.m_kDeathMask));
    EXPECT_EQ(ObjectAt<CanvasGroup>("FishScores").Alpha(), 0);
    ASSERT_TRUE(PlayUntil([&] { return !IsActive(cell.m_kDeathMask); }, 6));
    EXPECT_EQ(ObjectAt<CanvasGroup>("FishScores").Alpha(), 1);
}

TEST_F(TeamWindowsTest, MarkShowsWhereFishAppearDuringFirstTenSeconds) {
    ASSERT_TRUE(EnterMode(kFishing, "IngameDropEntityWindow"));
    const Transform& mark = ObjectAt("Marks/Source").GetTransform();
    EXPECT_GT(mark.LocalPosition().y, 0) << "should be above the centre of the field, which the player faces";
    Play(11);
    EXPECT_TRUE(IsMovedOffScreen(mark));
}

TEST_F(TeamWindowsTest, OtherCodeCanAddMarks) {
    ASSERT_TRUE(EnterMode(kFishing, "IngameDropEntityWindow"));
    SceneObject& sent = SceneObject::Create("Sent");
    RaiseEvent(Quillory_ECS_UI_SetParent, [&](EvtParam& param) { param.gameObject = &sent; });
    EXPECT_EQ(ObjectAt("Marks").GetTransform().Find("Sent"), &sent.GetTransform());
}

TEST_F(TeamWindowsTest, ScoreBarShinesForTeamThatLeadsWithEnoughFish) {
    ASSERT_TRUE(EnterMode(kFishing, "IngameDropEntityWindow"));
    const auto shines = [this](const std::string& team) {
        Play(0.3f);
        return ObjectAt<CanvasGroup>("ScoreBar/" + team + "/Shine").Alpha() > 0;
    };
    const Color plain = ColorAt("Target");
    constexpr int32_t kEnoughFish = 10;

    Score(kEnemyCamp, kEnoughFish);
    const Color red = ColorAt("Target");
    EXPECT_NE(red, plain);
    EXPECT_TRUE(shines("Team_Red"));
    EXPECT_FALSE(ObjectAt("ScoreBar/Team_Red/Line").ActiveSelf());

    Score(kOwnCamp, kEnoughFish);
    EXPECT_NE(ColorAt("Target"), red) << "should be blue in a tie";
    EXPECT_FALSE(shines("Team_Red") || shines("Team_Blue"));
}

TEST_F(TeamWindowsTest, DialMarksPlaceOfNextFish) {
    using namespace PbProtocol;
    ASSERT_TRUE(EnterMode(kTeamMatch, "IngameKillEventWindow"));
    // The server announces fish at the drop points of the map, whose numbers start at 1. The Arena has seven points. If
    // a point is announced twice, the last time counts.
    constexpr int32_t kPoint = 2, kInvalidPoint = 8;
    const Vector3 positionOfPoint{0, 0, 10};
    const int64_t due = Room().now + 1000;  // In one second.
    Room().SendAll(MSGID_BATTLE2C_PREDROPENTITY_NOTIFY,
                   Battle2CPreEntityNotify{.preEntityList = {{.pos = kPoint, .resetTime = due + 60'000},
                                                             {.pos = kPoint, .resetTime = due},
                                                             {.pos = kInvalidPoint, .resetTime = due},
                                                             {.pos = -1, .resetTime = due}}});
    Play(0.5f);
    EXPECT_THAT(VisibleDials(), ElementsAre(positionOfPoint));
    Play(0.8f);
    EXPECT_THAT(VisibleDials(), ElementsAre()) << "should disappear when the fish is due";
}

TEST_F(TeamWindowsTest, LeadWithEnoughFishMustBeHeld) {
    ASSERT_TRUE(EnterMode(kFishing, "IngameDropEntityWindow"));
    RecordEventTexts(Quillory_ECS_UI_DropRushTime);
    // To win, a team must hold at least 10 fish for 3 seconds. The player picks up the last one.
    constexpr int32_t kEnoughFish = 10;
    Room().scores[kOwnCamp] = kEnoughFish - 1;
    ASSERT_TRUE(StepOnto(kFish));

    // The player dies and drops the fish. This cancels the countdown.
    Kill(kEnemy, kPlayer);
    Play(4.5f);
    EXPECT_THAT(eventTexts, ElementsAre("Enough fish. Hold on!", ""));

    // The second attempt succeeds.
    ASSERT_TRUE(StepOnto(kFish));
    EXPECT_EQ(Room().status, PbProtocol::ESceneStatus_Battle) << "the player's team should not have won yet";
    Play(3);
    EXPECT_EQ(Room().status, PbProtocol::ESceneStatus_Over);
}

TEST_F(TeamWindowsTest, LeadingTeamIsColouredAndAnnounced) {
    ASSERT_TRUE(EnterMode(kTeamMatch, "IngameKillEventWindow"));
    RecordEventTexts(Quillory_ECS_UI_ShowMilestoneTip);
    TimeInfoModel& clock = *IngameWindowSerializer::IngameModelSerialize().time;
    clock.VictoryLeftsTime = 100;  // Seconds until the match ends.

    // The colours of the score bar show which team is leading.
    Score(kOwnCamp, 5);
    Score(kEnemyCamp, 3);
    const Color lead = ColorAt("ScoreBar/Team_Blue"), trail = ColorAt("ScoreBar/Team_Red");
    Score(kEnemyCamp, 5);
    EXPECT_EQ(ColorAt("ScoreBar/Team_Blue"), lead) << "a tie should not change the colours";

    // From 12 knockouts on, a change of the leading team's score is announced, but not the victory with 15, and nothing
    // during the countdown at the end of the match.
    for (const auto& [camp, score] :
         {std::pair(kEnemyCamp, 12), {kEnemyCamp, 12}, {kOwnCamp, 12}, {kOwnCamp, 13}, {kEnemyCamp, 15}})
        Score(camp, score);
    EXPECT_EQ(ColorAt("ScoreBar/Team_Blue"), trail);
    Score(kEnemyCamp, 1);
    clock.VictoryLeftsTime = clock.VictoryRushTime;
    Score(kOwnCamp, 14);
    EXPECT_THAT(eventTexts,
                ElementsAre("The enemy has 12 knockouts, 3 to go!", "Your team has 13 knockouts, 2 to go!"));
    ShowAgain();
    EXPECT_EQ(TextAt("ScoreBar/Team_Blue/Kill_Num"), "14");

    // If there are more than two teams, the red score is that of the best opponent.
    Room().scores = {{2, 4}, {3, 7}, {4, 0}};
    Room().SendScores();
    Play(0.3f);
    EXPECT_EQ(TextAt("ScoreBar/Team_Red/Kill_Num"), "7");
}

TEST_F(TeamWindowsTest, JoiningEnemyGetsCellOfEnemyWhoLeft) {
    ASSERT_TRUE(EnterMode(kTeamMatch, "IngameKillEventWindow"));
    constexpr int32_t kEnemyItem = 1002;
    Room().SendActor(Room().Add(kEnemyItem, 2, {20, 0, 0}), PbProtocol::EActorInfoParseType_All);
    ASSERT_TRUE(PlayUntil([this] { return ObjectAt("Cells/Red2").ActiveSelf(); }, 1));
    Room().Remove(kEnemy);
    ASSERT_TRUE(PlayUntil([] { return !FindEntity(kEnemy); }, 5));
    TestServing::Actor& late = Room().Add(kEnemyItem, 2, {22, 0, 0});
    Room().SendActor(late, PbProtocol::EActorInfoParseType_All);
    Play(0.3f);
    Kill(kPlayer, late.Index());
    Play(0.3f);
    EXPECT_TRUE(ObjectAt("Cells/Red1/Dead").ActiveInHierarchy());
    EXPECT_FALSE(ObjectAt("Cells/Red2/Dead").ActiveSelf());
    EXPECT_FALSE(ObjectAt("Cells/Red3").ActiveSelf());
}

TEST_F(TeamWindowsTest, BountiesRiseAndArePaid) {
    // A kill gives the killer's team the bounty of the victim, and raises the killer's own bounty by 1. Dying resets a
    // bounty. The first team with `kTargetScore` points wins.
    constexpr int kFirstBounty = 2, kKills = 3, kRaisedBounty = kFirstBounty + kKills, kTargetScore = 40;
    ASSERT_TRUE(EnterMode(kBounties, "IngameRewardWindow"));
    RecordEventTexts(Quillory_ECS_UI_ShowGuideTip);
    for (int kill = 0; kill < kKills; ++kill) {
        Kill(kPlayer, kEnemy);
        Room().Revive(*Room().Find(kEnemy));
        Play(0.3f);
    }
    for (const bool isReopened : {false, true}) {
        if (isReopened) ReopenWindow(window);
        EXPECT_EQ(TextAt("RewardScores/Num"), std::to_string(kRaisedBounty));
    }
    EXPECT_EQ(eventTexts.back(), "Your bounty is high. Take care!");
    EXPECT_NE(eventTexts.front(), eventTexts.back()) << "should only warn of a high bounty";

    // The enemy kills the player and earns the raised bounty.
    Kill(kEnemy, kPlayer);
    Play(0.3f);
    EXPECT_EQ(TextAt("ScoreBar/Team_Red/Kill_Num"), std::to_string(kRaisedBounty));
    EXPECT_EQ(TextAt("RewardScores/Num"), std::to_string(kFirstBounty));
    EXPECT_EQ(ObjectAt<CanvasGroup>("RewardScores").Alpha(), 0) << "should be hidden while the player is dead";

    // The player's team has earned the enemy's bounty three times.
    ShowAgain();
    constexpr int kScore = kKills * kFirstBounty;
    EXPECT_EQ(TextAt("ScoreBar/Team_Blue/Kill_Num"), std::to_string(kScore));
    EXPECT_FLOAT_EQ(ObjectAt<Image>("ScoreBar/Team_Blue/Bar").FillAmount(), static_cast<float>(kScore) / kTargetScore);
}

TEST_F(TeamWindowsTest, LeaderInBountyModeIsAnnouncedBeforeVictory) {
    ASSERT_TRUE(EnterMode(kBounties, "IngameRewardWindow"));
    Room().scores = {{2, 4}, {3, 7}, {4, 0}};
    Room().SendScores();
    Play(0.3f);
    EXPECT_EQ(TextAt("ScoreBar/Team_Red/Kill_Num"), "7") << "should show the best of several opponents";

    // From 30 points on, a tip says how many of the 40 points the leading team still needs. It is repeated for each new
    // score, but not once a team has won.
    RecordEventTexts(Quillory_ECS_UI_ShowMilestoneTip);
    for (const auto& [camp, score] :
         {std::pair(kOwnCamp, 29), {kOwnCamp, 32}, {kOwnCamp, 32}, {kEnemyCamp, 31}, {kEnemyCamp, 33}, {kOwnCamp, 40}})
        Score(camp, score);
    EXPECT_THAT(eventTexts, ElementsAre("Your team needs 8 more!", "The enemy needs 7 more!"));
}

}  // namespace Quillory
