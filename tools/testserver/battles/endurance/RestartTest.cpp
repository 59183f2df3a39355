#include "battle/BattleWorld.h"
#include "battle/TimeManager.h"
#include "battle/pve/PVE2GamePlayUtils.h"
#include "engine/text/Label.h"
#include "protocol/messages/Enums.h"
#include "testserver/battles/endurance/ScenarioTest.h"
#include "testserver/testing/MonsterBattleTest.h"

namespace Quillory {
namespace {

using namespace PbProtocol;

/// Tests players who close the game during a battle, start it again, and return to the battle.
class RestartTest : public ScenarioTest {
protected:
    /// Plays a battle twice, the second time with a restart. Checks that the player sees the same on the screen after
    /// both, and that all controls work in the same way.
    void ExpectSameResult(const std::string& mode, const Scenario& scenario) {
        SCOPED_TRACE(mode + ": " + scenario.name);
        // The restart takes some seconds. Compare the battles at the same server time.
        const auto waitForSameTime = [this] {
            EXPECT_TRUE(PlayUntil([this] { return Room().now >= Room().startTime + 12'000; }));
        };
        const Facts usual = PlayScenarios(mode, {scenario}, /*seconds=*/1, [&](bool isClosed) {
            if (!isClosed) waitForSameTime();
        });
        const Facts seen = PlayScenarios(mode, {scenario}, /*seconds=*/1, [&](bool isClosed) {
            if (isClosed) return CloseGame();
            ReturnToBattle();
            waitForSameTime();
        });
        EXPECT_EQ(BattleView::Differences(usual, seen), "");
    }

    bool MayDiffer(const std::string& factName) const override {
        // Ignore the invisible rest of the banner "GO!", and the pulsing edge of the screen.
        return ScenarioTest::MayDiffer(factName) || factName.ends_with("IngameOpenShowWindow/Start") ||
               factName.ends_with("LowHealth/Edge");
    }
};

TEST_F(RestartTest, ChangesNothingThatPlayerSeesOrCanDo) {
    StartGame();
    const ScenarioEvent hurtPlayer = [this] { Room().Hurt({.srcIndex = 2, .desIndex = 1, .damage = 80}); };
    ExpectSameResult(kTeamMatch, {"the player has little health", hurtPlayer, {}});
    const ScenarioEvent addShield = [this] {
        TestServing::Actor& player = *Room().Find(1);
        // The server counts shields in thousandths of a point.
        constexpr int32_t kPoints = 50, kUnit = 1000;
        player.SetProperty(PROPERTY_DATA_TYPE_SP, kPoints * kUnit);
        Room().SendActor(player, EActorInfoParseType_Property);
    };
    ExpectSameResult(kTeamMatch, {"the player has a shield", addShield, {}});
    // Nobody respawns in this mode.
    ExpectSameResult(kRoyale, {"the player is dead", Kill(2, 1), {}});
}

/// In the monster mode, the battle is paused while the player is dead, and its clock stops during the fight against a
/// boss.
class MonsterRestartTest : public MonsterBattleTest {
protected:
    void Restart() {
        CloseGame();
        ReturnToBattle();
    }
};

TEST_F(MonsterRestartTest, PauseEnds) {
    ASSERT_TRUE(EnterEmptyCave());
    TimeManager::PauseFightGame(true);
    Play(1);
    Restart();
    Play(1);
    // The server postpones the end of the battle during a pause.
    const int64_t end = Room().endTime;
    Play(1);
    EXPECT_EQ(Room().endTime, end);
}

TEST_F(MonsterRestartTest, ClockWaitsForRevivalOfPlayer) {
    ASSERT_TRUE(EnterEmptyCave());
    // How far the client's clock is ahead of the server's, in milliseconds.
    const auto lead = [this] {
        return PVE2GamePlayUtils::GetServerLogicTimeSinceStart(*SceneEntity()) + Room().endTime - Room().now;
    };
    const int64_t usual = lead();
    Room().Hurt({.srcIndex = 1, .desIndex = 1, .damage = 1'000'000});
    Play(0.5f);
    Restart();
    Play(10);
    Room().Revive(*Room().Find(1));
    Play(1);
    EXPECT_NEAR(lead(), usual, 1000);
}

TEST_F(MonsterRestartTest, FightAgainstBossContinues) {
    ASSERT_TRUE(EnterWaves());
    Room().Find(1)->SetHealth(10'000);
    // Let the boss arrive in 10 seconds. The client only reads the start time when it enters the battle. In the sample,
    // the boss arrives 140 seconds after the start.
    constexpr int64_t kBossTime = 140'000;
    Room().startTime = Room().now - kBossTime + 10'000;
    Restart();

    const std::string window = "IngamePVEBaseWindow/";
    const auto showsFight = [&] {
        const SceneObject* icon = SceneObject::Find(window + "Battling");
        return icon && icon->ActiveInHierarchy() && !Battle().Pause();
    };
    // Returns the server time in seconds at which the player loses the fight. The window shows how much time is left,
    // such as "01:40.96".
    const auto end = [&] {
        const std::string left = SceneObject::Find(window + "Boss/Time")->GetComponent<Label>()->GetText();
        return Room().now / 1000 + std::stoi(left) * 60 + std::stoi(left.substr(3));
    };
    ASSERT_TRUE(PlayUntil(showsFight));
    Play(10);
    const int64_t usual = end();
    Restart();
    EXPECT_TRUE(PlayUntil(showsFight, 1));
    EXPECT_NEAR(end(), usual, 2);
}

}  // namespace
}  // namespace Quillory
