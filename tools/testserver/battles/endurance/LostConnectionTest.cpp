#include <random>

#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/TimeManager.h"
#include "battle/combat/buffs/BuffComponent.h"
#include "battle/match/SceneComponent.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/match/rounds/SceneTimeComponent.h"
#include "battle/match/rounds/WatchPlayerComponent.h"
#include "core/managers/Manager.h"
#include "engine/render/Camera.h"
#include "engine/ui/CanvasGroup.h"
#include "protocol/messages/Enums.h"
#include "testserver/battles/endurance/ScenarioTest.h"
#include "testserver/testing/MonsterBattleTest.h"
#include "ui/framework/windows/UIManager.h"
#include "ui/framework/windows/Window.h"
#include "ui/hud/views/IngameBaseView.h"

namespace Quillory {
namespace {

using namespace PbProtocol;

bool ShowsDeathWindow() {
    const Window* window = Manager::Get<UIManager>()->GetWindow("IngamePVERebirthWindow");
    return window && window->IsLogicShow();
}

/// Tests battles in which the connection fails during an event. The connection is either lost, or stalls and later
/// delivers all messages at once.
class LostConnectionTest : public ScenarioTest {
protected:
    LostConnectionTest() { FrameLoop::Add(FrameStage::Devices, Bind<&LostConnectionTest::KeepDisconnected>(this)); }

    /// Plays a battle with these scenarios twice, the second time with a connection that fails for the given time (in
    /// seconds). Checks that the player sees the same on the screen after both, and that all controls work in the same
    /// way.
    void ExpectSameResult(const std::string& mode, const std::vector<Scenario>& scenarios, float gap) {
        SCOPED_TRACE(Format("{0}: {1}a {2} of {3} s, {4} sync mode, weapon {5}", mode, NamesOf(scenarios),
                            onlyStalls ? "stall" : "disconnection", gap, server.options.newSyncMode ? "new" : "old",
                            server.options.weaponSkin));
        const Facts usual = PlayScenarios(mode, scenarios, gap);
        bool& failure = onlyStalls ? server.isStalled : isBroken;
        EXPECT_EQ(
            BattleView::Differences(usual, PlayScenarios(mode, scenarios, gap, [&](bool fails) { failure = fails; })),
            "");
    }

    /// Calls `ExpectSameResult` for every scenario.
    void ExpectSameResultInAllModes(const std::vector<float>& gaps) {
        std::mt19937 random(FirstSeed());
        for (int round = 0; round < Scale(); ++round) {
            for (const char* mode : {"mode1", "mode5", "mode2", "mode7", "mode3", "mode8"}) {
                for (const Scenario& scenario : ScenariosOf(mode)) {
                    server.options.newSyncMode = random() % 2 == 1;
                    server.options.weaponSkin = 3'000'001 + 100 * server.options.ownedWeapons[random() % 10];
                    ExpectSameResult(mode, {scenario}, gaps[random() % gaps.size()]);
                }
            }
        }
    }

    bool isBroken = false;
    /// Whether `ExpectSameResult` stalls the connection instead of closing it.
    bool onlyStalls = false;

private:
    /// Closes the connection in each frame, because the client would otherwise reconnect after a second.
    void KeepDisconnected() {
        if (isBroken) server.CutConnection(Room().players[0]);
    }
};

TEST_F(LostConnectionTest, ChangesNothingThatPlayerSeesOrCanDo) {
    StartGame();
    // Endurance runs try all scenarios. The usual test only plays a selection.
    const bool isEnduranceRun = Scale() > 1;
    if (isEnduranceRun) return ExpectSameResultInAllModes({0.5f, 1, 1.5f, 2, 2.5f, 3, 3.5f});

    // Play each battle twice, the second time with a connection that fails for one or two seconds. Each scenario has a
    // name, an event before the connection fails, and one in the meantime.
    constexpr int32_t kHaste = 601, kGlow = 605, kStartFiring = 701, kStopFiring = 702;
    ExpectSameResult(kTeamMatch,
                     {{"the player is faster", {}, AddBuff(1, kHaste)},
                      {"an enemy glows", {}, AddBuff(2, kGlow)},
                      {"an enemy stops firing", PerformAction(4, kStartFiring), PerformAction(4, kStopFiring)},
                      {"the player throws a grenade", {}, Sequence({Press("Skills/SecondSkillBtn"), Release()})}},
                     /*gap=*/2);
    // Nobody respawns in this mode.
    ExpectSameResult(kRoyale, {{"the player is killed", {}, Kill(2, 1)}, {"another player is killed", {}, Kill(2, 3)}},
                     /*gap=*/1);
    server.options.newSyncMode = true;
    ExpectSameResult(
        kFootball,
        {{"the player loses the ball", [this] { TakeBall(1)(), Play(0.3f), Place(1, kFarAway)(); }, Kill(2, 1)},
         {"an enemy is teleported", {}, Place(4, {21, 0, 10})},
         {"a teammate is faster", AddBuff(3, kHaste), {}}},
        /*gap=*/1);
}

TEST_F(LostConnectionTest, ChangesNothingIfItOnlyStalls) {
    StartGame();
    onlyStalls = true;  // It isn't closed, and later delivers all messages at once.
    if (Scale() > 1) return ExpectSameResultInAllModes({2, 4, 8});
    // Play each battle twice, the second time with a connection that stalls for a second. Each scenario has a name, an
    // event before the connection stalls, and one in the meantime.
    constexpr int32_t kHaste = 601, kStartFiring = 701;
    ExpectSameResult(kTeamMatch,
                     {{"the player respawns and is killed again", Kill(2, 1), Sequence({Revive(1), Kill(4, 1)})},
                      {"an enemy dies while firing, and respawns",
                       {},
                       Sequence({PerformAction(2, kStartFiring), Kill(1, 2), Revive(2)})}},
                     /*gap=*/1);
    ExpectSameResult(
        kFootball,
        {{"two enemies pass the ball", TakeBall(2), Sequence({Kick(2), TakeBall(4), Kick(4), TakeBall(2)})},
         {"the player is faster for a moment", {}, Sequence({AddBuff(1, kHaste), RemoveBuff(1, kHaste)})}},
        /*gap=*/1);
}

TEST_F(LostConnectionTest, ReportsReleasedTriggerAfterReconnect) {
    constexpr int32_t kStartFiring = 701, kStopFiring = 702;
    const auto lastAction = [this] {
        return Decode<C2BattleActionReq>(Room().players[0].lastMessages[MSGID_C2BATTLE_ACTION_REQ]).actionTblId;
    };
    // The player may release the fire button while the connection is lost.
    for (const bool isReleased : {true, false}) {
        ASSERT_TRUE(EnterBattle());
        Play(3);
        Press("FireButton")();
        Play(0.3f);
        EXPECT_EQ(lastAction(), kStartFiring);

        server.CutConnection(Room().players[0]);
        if (isReleased) ui.Release();
        // The client reconnects within this time.
        Play(3);
        EXPECT_EQ(lastAction(), isReleased ? kStopFiring : kStartFiring);
        ui.Release();
        ASSERT_TRUE(LeaveBattle());
    }
}

/// Tests that the fight starts on time, even if a player had no connection at the end of the opening sequence.
TEST_F(LostConnectionTest, DoesNotDelayOpening) {
    server.options.opening = true;
    RequestBattle();
    ASSERT_TRUE(PlayUntil([this] { return server.LastRoom() && Room().players[0].entered; }, 20));
    const auto ends = [] { return GetSceneInfo()->GetSceneStatus() == ESceneStatus_WaitAllStart; };
    // Keep the player disconnected until shortly after the opening.
    const auto disconnectAndCheck = [&] {
        isBroken = true;
        return ends();
    };
    ASSERT_TRUE(PlayUntil(disconnectAndCheck, 20));
    Play(0.2f);
    isBroken = false;
    EXPECT_TRUE(PlayUntil([] { return Battle().UnlockMove && !Battle().Pause(); }, 4));
}

/// A player who died and then restarted the game enters the battle dead.
TEST_F(LostConnectionTest, PlayerEnteringDeadWatchesOthers) {
    RequestBattle(kRoyale);
    ASSERT_TRUE(PlayUntil([this] { return server.LastRoom(); }));
    Room().Find(1)->SetStatus(EActorStatus_Dead);
    ASSERT_TRUE(PlayUntil([] { return Quillory::LocalPlayer() && Battle().UnlockMove; }));
    Play(4);
    EXPECT_TRUE(ShowsDeathWindow());
    EXPECT_TRUE(LocalPlayer().watchPlayerComponent()->GetObservedPlayer());
    EXPECT_EQ(Camera::Main()->fieldOfView, GetSceneComponent<SceneComponent>()->initFov)
        << "should not keep the field of view of the opening sequence";

    const auto* controls = SceneObject::Find("IngameBaseWindow/DynamicRoot")->GetComponent<CanvasGroup>();
    EXPECT_EQ(controls->Alpha(), 0);
    Room().Revive(*Room().Find(1));
    EXPECT_TRUE(PlayUntil([&] { return controls->Alpha() == 1; }, 2));
}

/// Tests reconnecting in the monster mode. In this mode, the server stops its clock during pauses.
class MonsterReconnectTest : public MonsterBattleTest {
protected:
    /// Closes the connection, calls `meanwhile`, and plays until the client has reconnected.
    void InterruptConnection(const Delegate<void()>& meanwhile = {}) {
        const int entries = Entries();
        server.CutConnection(Room().players[0]);
        meanwhile();
        ASSERT_TRUE(PlayUntil([&] { return Entries() > entries; }, 5));
        Play(0.5f);
    }
    int Entries() { return Room().players[0].messageCounts[MSGID_C2BATTLE_ENTERROOM_REQ]; }
    bool ClockRuns() {
        const int64_t end = Room().endTime;
        Play(0.5f);
        return Room().endTime == end;
    }
};

TEST_F(MonsterReconnectTest, KeepsPausesAndDeaths) {
    ASSERT_TRUE(EnterEmptyCave());
    EXPECT_TRUE(ClockRuns());

    // The player pauses and resumes the battle while the connection is lost.
    for (const bool pauses : {true, false}) {
        InterruptConnection([&] { TimeManager::PauseFightGame(pauses); });
        EXPECT_EQ(Battle().Pause(), pauses);
        EXPECT_EQ(ClockRuns(), !pauses);
    }

    // The connection is lost during a pause of more than five seconds. The whole pause must count.
    const auto& clock = *GetSceneComponent<SceneTimeComponent>();
    const int64_t earlierPauses = clock.TotalPauseTimeMS;
    TimeManager::PauseFightGame(true);
    Play(5);
    InterruptConnection();
    TimeManager::PauseFightGame(false);
    EXPECT_GT(clock.TotalPauseTimeMS, earlierPauses + 5000);

    // A monster that only the client knows kills the player while the connection is lost.
    constexpr int32_t kMonsterOfClient = 1'000'000;
    InterruptConnection([this] { Room().Hurt({.srcIndex = kMonsterOfClient, .desIndex = 1, .damage = 1'000'000}); });
    EXPECT_TRUE(ShowsDeathWindow());
    EXPECT_TRUE(Battle().Pause());
}

/// The player's own client added this buff, so the server doesn't send it again after a reconnect.
TEST_F(MonsterReconnectTest, KeepsBuffWithItsGauge) {
    constexpr int32_t kHaste = 601;
    ASSERT_TRUE(EnterBattle(kMonsterCave));
    Play(3);
    constexpr int64_t kMilliseconds = 10'000;
    LocalPlayer().buffComponent()->AddBuff(kHaste, TimeManager::GetServerTime() + kMilliseconds, /*inflictionIndex=*/1,
                                           /*level=*/1);
    const auto& view = need(SceneObject::FindObjectOfType<IngameBaseView>(), "main view");
    const Ref<SceneObject>& gauge = view.buffTimeObj;
    Play(0.5f);
    for (int losses = 0; losses < 2; ++losses) {
        EXPECT_TRUE(gauge->ActiveInHierarchy());
        EXPECT_TRUE(LocalPlayer().buffComponent()->CheckHaveBuff(kHaste, 1));
        InterruptConnection();
    }
    // The device is suspended while the connection is lost.
    InterruptConnection([this] { clock.Advance(9); });
    EXPECT_FALSE(gauge->ActiveInHierarchy()) << "should have ended while the game was suspended";
}

}  // namespace
}  // namespace Quillory
