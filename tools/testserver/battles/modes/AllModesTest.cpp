#include "battle/ActorHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/match/rounds/SceneScoreComponent.h"
#include "battle/match/royale/PoisonCircleComponent.h"
#include "testserver/battles/modes/ModeTest.h"

namespace Quillory {

/// Starts a match in each mode from the lobby, plays until the result is shown, and returns to the lobby. Every logged
/// error fails the test.
class AllModesTest : public ModeTest, public ::testing::WithParamInterface<int32_t> {
public:
    struct Mode {
        /// An `EGameModeType`, which is also part of the battle's name.
        int32_t number;
        const char* window;
        /// Triggers the mode's typical event, such as a goal. Returns whether the game reacts to it, for example by
        /// changing the score.
        bool (AllModesTest::*happens)();
        const char* contentRoot = "DynamicRoot";
    };

    static std::vector<Mode> Modes() {
        return {{1, "IngameKillEventWindow", &AllModesTest::KillCounts},
                {2, "IngameDropEntityWindow", &AllModesTest::FishIsCaught},
                {3, "IngameBattleRoyaleWindow", &AllModesTest::CircleShrinks, "TimerRoot"},
                {5, "IngameFootballWindow", &AllModesTest::GoalIsScored},
                {7, "IngameCowBattleWindow", &AllModesTest::HatScores},
                {8, "IngameRewardWindow", &AllModesTest::BountyIsPaid},
                {9, "IngameBattleRoyaleWindow", &AllModesTest::PlayerLands, "TimerRoot"},
                {10, "IngameCowBattleWindow", &AllModesTest::HatScores},
                {11, "IngameRunnerWindow", &AllModesTest::LineIsCrossed}};
    }

protected:
    void PlayThrough(const Mode& mode) {
        SCOPED_TRACE(Format("mode {0}", mode.number));
        contentRoot = mode.contentRoot;
        ASSERT_TRUE(EnterMode(Format("mode{0}", mode.number), mode.window));
        ExpectFreshStart(mode);
        EXPECT_TRUE((this->*mode.happens)());
        Room().End();
        ASSERT_TRUE(PlayUntil(
            [] { return FindWindow("NewGameOverWindow") && FindWindow("NewGameOverWindow")->IsShowed(); }, 5));
        Play(0.5f);
        ASSERT_TRUE(ui.Tap("NewGameOverWindow/Panel/Lobby"));
        ASSERT_TRUE(PlayUntil([] { return Eval("return Battle.IsIdle()") == "true"; }));
        EXPECT_TRUE(need(FindWindow("LobbyWindow"), "lobby").IsShowed());
    }

private:
    /// Checks that only this mode's window is open, and that nothing is left from a previous battle.
    void ExpectFreshStart(const Mode& mode) {
        for (const Mode& other : Modes())
            EXPECT_EQ(FindWindow(other.window) != nullptr, other.window == window) << other.window;
        EXPECT_EQ(FindWindow("IngameBaseWindow") != nullptr, mode.number != PbProtocol::EGameModeType_Parkour);
        EXPECT_EQ(OwnScore(), 0);
        // In the bounty mode, the player's own score is the bounty on the player, which is 2 at first.
        EXPECT_EQ(LocalPlayer().actorDataComponent()->score, mode.number == PbProtocol::EGameModeType_Reward ? 2 : 0);
        EXPECT_EQ(LocalPlayer().actorDataComponent()->curSprintEnergy, 0);
        EXPECT_FALSE(HasState(LocalPlayer(), State::CowBoy | State::FootBall | State::Dead));
        const auto* poison = GetSceneComponent<PoisonCircleComponent>();
        EXPECT_EQ(poison && poison->poisonCircle, mode.number == PbProtocol::EGameModeType_BattleRoyale ||
                                                      mode.number == PbProtocol::EGameModeType_BattleRoyaleMulti);
    }

    static int32_t OwnScore() { return GetSceneComponent<SceneScoreComponent>()->GetScore().Of(1); }
    /// Returns whether the player's team reaches this score in time.
    bool Scores(int32_t score, float seconds = 3) {
        const bool scored = PlayUntil([score] { return OwnScore() == score; }, seconds);
        Play(0.2f);
        return scored;
    }

    bool KillCounts() {
        Kill(kPlayer, kEnemy);
        return Scores(1) && TextAt("ScoreBar/Team_Blue/Kill_Num") == "1";
    }
    // The enemy's bounty is 2. The kill raises the player's own bounty from 2 to 3.
    bool BountyIsPaid() {
        Kill(kPlayer, kEnemy);
        return Scores(2) && TextAt("RewardScores/Num") == "3";
    }
    bool FishIsCaught() {
        constexpr int32_t kFish = 2001;
        return StepOnto(kFish) && Scores(1);
    }
    bool HatScores() {
        constexpr int32_t kHat = 2002;
        return StepOnto(kHat) && Scores(1);
    }
    bool CircleShrinks() {
        eventTexts.clear();
        RecordEventTexts(Quillory_ECS_UI_MiniMapPoisonCircleShark);
        return PlayUntil([this] { return !eventTexts.empty(); }, 12);
    }
    // The player falls from the sky.
    bool PlayerLands() {
        const auto height = [] { return PositionOf(LocalPlayer()).y; };
        return height() > 5 &&
               PlayUntil([&] { return height() < 2 && !HasState(LocalPlayer(), State::BattleRoyaleLand); }, 12);
    }
    bool GoalIsScored() {
        PlacePlayer({0.3f, 0, 0});  // Next to the ball.
        if (!PlayUntil([] { return HasState(LocalPlayer(), State::FootBall); }, 3)) return false;
        PlacePlayer({32, 0, 0});  // In the enemy's goal, with the ball.
        return Scores(1);
    }
    bool LineIsCrossed() {
        constexpr int32_t kCourse = 180;  // Length in metres. The runner covers the rest on their own.
        PlacePlayer({kCourse - 6, 0, 0});
        return Scores(kCourse, 5) && Room().status == PbProtocol::ESceneStatus_Over;
    }
};

TEST_P(AllModesTest, CanBePlayedToResult) {
    server.options.opening = true;
    PlayThrough(Modes().at(GetParam()));
}

INSTANTIATE_TEST_SUITE_P(Each, AllModesTest, ::testing::Range(0, static_cast<int32_t>(AllModesTest::Modes().size())),
                         [](const auto& test) { return Format("Mode{0}", AllModesTest::Modes()[test.param].number); });

TEST_F(AllModesTest, ModesLeaveNothingBehind) {
    // After each battle, the lobby must consist of the same number of images. End with the first mode, which must also
    // work a second time.
    std::optional<size_t> imagesOfLobby;
    std::vector<Mode> modes = Modes();
    modes.push_back(modes.front());
    for (const Mode& mode : modes) {
        ASSERT_NO_FATAL_FAILURE(PlayThrough(mode));
        Play(0.2f);
        const size_t images = SceneObject::FindObjectsOfType<Image>().size();
        EXPECT_EQ(images, imagesOfLobby.value_or(images)) << "images after mode " << mode.number;
        imagesOfLobby = images;
    }
}

}  // namespace Quillory
