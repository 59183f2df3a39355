#include "battle/BattleWorld.h"
#include "protocol/messages/Enums.h"
#include "testserver/battles/endurance/ScenarioTest.h"

namespace Quillory {
namespace {

using namespace PbProtocol;

/// Tests players who close the game during a battle, start it again, and return to the battle.
class RestartTest : public ScenarioTest {
protected:
    RestartTest() { FrameLoop::Add(FrameStage::Devices, Bind<&RestartTest::KeepDisconnected>(this)); }

    /// Ends the battle on the client, without telling the server.
    void CloseGame() {
        Eval("match = {Battle.current.kind, Battle.current.match, Battle.current.protocol}");
        mIsClosed = true;
        // The server must send all positions again, because the restarted game doesn't know them.
        Room().players[0].positionsSentAt.clear();
        Eval("Battle.current.leaving = true Util.BackToLobby()");
        ASSERT_TRUE(PlayUntil([] { return Eval("return Battle.IsIdle()") == "true"; }));
    }
    void Return() {
        mIsClosed = false;
        Eval("Util.GetManager('FightGame').isReconnect = true Battle.Join(unpack(match))");
        ASSERT_TRUE(PlayUntil([] { return Quillory::LocalPlayer() && Battle().UnlockMove; }));
    }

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
            Return();
            waitForSameTime();
        });
        EXPECT_EQ(BattleView::Differences(usual, seen), "");
    }

    bool MayDiffer(const std::string& factName) const override {
        // Ignore the invisible rest of the banner "GO!", and the pulsing edge of the screen.
        return ScenarioTest::MayDiffer(factName) || factName.ends_with("IngameOpenShowWindow/Start") ||
               factName.ends_with("LowHealth/Edge");
    }

private:
    void KeepDisconnected() {
        if (mIsClosed) server.CutConnection(Room().players[0]);
    }

    bool mIsClosed = false;
};

TEST_F(RestartTest, ChangesNothingThatPlayerSeesOrCanDo) {
    StartGame();
    const ScenarioEvent hurtPlayer = [this] { Room().Hurt({.srcIndex = 2, .desIndex = 1, .damage = 80}); };
    ExpectSameResult(kTeamMatch, {"the player has little health", hurtPlayer, {}});
    const ScenarioEvent addShield = [this] {
        TestServing::Actor& player = *Room().Find(1);
        constexpr int32_t kPoints = 50, kUnit = 1000;
        player.SetProperty(PROPERTY_DATA_TYPE_SP, kPoints * kUnit);
        Room().SendActor(player, EActorInfoParseType_Property);
    };
    ExpectSameResult(kTeamMatch, {"the player has a shield", addShield, {}});
    // Nobody respawns in this mode.
    ExpectSameResult(kRoyale, {"the player is dead", Kill(2, 1), {}});
}

}  // namespace
}  // namespace Quillory
