#include <random>

#include "battle/BattleFacts.h"
#include "battle/BattleWorld.h"
#include "battle/TimeManager.h"
#include "battle/combat/buffs/BuffComponent.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/match/rounds/SceneTimeComponent.h"
#include "battle/match/rounds/WatchPlayerComponent.h"
#include "core/managers/Manager.h"
#include "engine/application/Screen.h"
#include "engine/files/Preferences.h"
#include "protocol/codec/Codec.h"
#include "protocol/messages/Enums.h"
#include "testserver/battles/endurance/Endurance.h"
#include "testserver/testing/BattleView.h"
#include "testserver/testing/MonsterBattleTest.h"
#include "ui/framework/windows/UIManager.h"
#include "ui/framework/windows/Window.h"
#include "ui/hud/views/IngameBaseView.h"

namespace Quillory {
namespace {

using namespace PbProtocol;
using Facts = BattleView::Facts;

bool ShowsDeathWindow() {
    const Window* window = Manager::Get<UIManager>()->GetWindow("IngamePVERebirthWindow");
    return window && window->IsLogicShow();
}

/// The same battle twice, once with a link that fails around an event: it breaks, or it only hangs and then brings all
/// at once. Some seconds later the player has to see the same and to be able to do the same.
class BrokenLinkTest : public EnduranceTest {
protected:
    BrokenLinkTest() {
        server.options.puppets = 3;
        server.options.battleSeconds = 600;
        Screen::SetSize(1280, 720);
        // No auto-fire: he stands in sight.
        Preferences::SetInt("FireMode", 1);
        FrameLoop::Add(FrameStage::Devices, Bind<&BrokenLinkTest::HoldLinkBroken>(this));
    }

    /// Far from where he comes back to life.
    static constexpr Vector3 kAway{-15, 0, 8};

    struct Story {
        std::string name;
        /// Ahead of the gap, and in it.
        Delegate<void()> ahead, meanwhile;
    };

    /// Each a moment after the last one. The client bears a broken link for five seconds.
    Delegate<void()> InTurn(const std::vector<Delegate<void()>>& deeds) {
        return [=, this] {
            for (const auto& deed : deeds) deed(), Play(0.3f);
        };
    }

    // The player is actor 1; 3 is his mate, 2 and 4 are enemies.
    static constexpr int32_t kBall = 5;

    Delegate<void()> Kill(int32_t killer, int32_t victim) {
        return [=, this] { Room().Hurt({.srcIndex = killer, .desIndex = victim, .damage = 1'000'000}); };
    }
    Delegate<void()> Revive(int32_t whom) {
        return [=, this] { Room().Revive(*Room().Find(whom)); };
    }
    Delegate<void()> Buff(int32_t whom, int32_t buff, int32_t milliseconds = 60'000) {
        return [=, this] { Room().AddBuff(*Room().Find(whom), buff, milliseconds); };
    }
    Delegate<void()> Unbuff(int32_t whom, int32_t buff) {
        return [=, this] { Room().RemoveBuff(*Room().Find(whom), buff); };
    }
    Delegate<void()> Place(int32_t whom, const Vector3& place) {
        return [=, this] {
            Room().Find(whom)->Place(place, 90);
            Room().Tell(*Room().Find(whom), EActorInfoParseType_Position);
        };
    }
    /// In the name of a player's client.
    template <class Message>
    Delegate<void()> Say(int32_t player, int32_t id, const Message& message) {
        return [=, this] { Room().Receive(Room().players[player - 1], id, Encode(message)); };
    }
    Delegate<void()> Arm(int32_t player, int32_t weapon) {
        return Say(player, MSGID_C2BATTLE_CHANGE_WEAPON_REQ,
                   C2BattleActorChangeWeaponReq{.weaponSkinId = 3'000'001 + 100 * weapon});
    }
    Delegate<void()> Act(int32_t player, int32_t action) {
        return Say(player, MSGID_C2BATTLE_ACTION_REQ,
                   C2BattleActionReq{.actionTblId = action, .actorIndex = player, .isAction = true});
    }
    /// He touches the first thing of that item.
    Delegate<void()> Grab(int32_t player, int32_t item) {
        return [=, this] {
            C2BattleActionReq request{.actionTblId = 231, .actorIndex = player, .isAction = true};
            for (const auto& [index, actor] : Room().actors) {
                if (actor.info.actorBaseData->actorItemId != item || !request.actionData.Make().target.empty())
                    continue;
                request.actionData.Make().target.Add() = {.index = index};
            }
            Say(player, MSGID_C2BATTLE_ACTION_REQ, request)();
        };
    }
    Delegate<void()> TakeBall(int32_t player) {
        return Say(player, MSGID_C2BATTLE_CATCHFOOTBALL_REQ, C2BattleCatchFootballReq{.playerIndex = player});
    }
    /// Along the pitch. His client tells the server where the ball comes to rest.
    Delegate<void()> Kick(int32_t player) {
        C2BattleActionReq kick{.actionTblId = 243, .actorIndex = player, .dataMask = 8, .isAction = true};
        kick.actionData.Make().path.Add() = {};
        kick.actionData->path.Add() = {.x = 800, .w = 100};
        kick.actionData->time = 1;
        return [=, this] {
            Say(player, MSGID_C2BATTLE_ACTION_REQ, kick)();
            Room().Find(kBall)->Place({8, 0, 0}, 0);
        };
    }
    Delegate<void()> Score(int32_t player) {
        return Say(player, MSGID_C2BATTLE_FOOTBALLGOAL_REQ,
                   C2BattleFootballGoalReq{.playerIndex = player, .doorCamp = player % 2 + 1});
    }
    Delegate<void()> Press(const std::string& control) {
        // Some weapons have no scope.
        return [=, this] { (void)ui.Press("IngameBaseWindow/DynamicRoot/" + control); };
    }
    Delegate<void()> Release() {
        return [this] { ui.Release(); };
    }

    std::vector<Story> StoriesOf(const std::string& mode) {
        constexpr int32_t kHaste = 601, kShield = 602, kStun = 604, kGlow = 605;
        constexpr int32_t kFish = 2001, kHat = 2002, kFires = 701, kCeases = 702;
        if (mode == "mode5") {
            return {
                {"he takes the ball", {}, TakeBall(1)},
                {"he has the ball", TakeBall(1), {}},
                {"he loses the ball", [this] { TakeBall(1)(), Play(0.3f), Place(1, kAway)(); }, Kill(2, 1)},
                {"an enemy takes the ball", {}, TakeBall(2)},
                {"an enemy has the ball", TakeBall(2), {}},
                {"an enemy loses the ball", TakeBall(2), Kill(1, 2)},
                {"an enemy kicks the ball", TakeBall(2), Kick(2)},
                {"an enemy takes and kicks the ball", {}, InTurn({TakeBall(2), Kick(2)})},
                {"an enemy takes the ball, and dies there", Place(2, {-1, 0, 0}), InTurn({TakeBall(2), Kill(1, 2)})},
                {"an enemy kicks the ball to another", TakeBall(4), InTurn({Kick(4), TakeBall(2)})},
                {"two enemies pass the ball", TakeBall(2), InTurn({Kick(2), TakeBall(4), Kick(4), TakeBall(2)})},
                {"an enemy scores", TakeBall(2), Score(2)},
                {"the next round starts", [this] { TakeBall(2)(), Play(0.5f), Score(2)(), Play(5); }, {}}};
        }
        if (mode == "mode2") {
            return {{"he gets a fish", {}, Grab(1, kFish)},
                    {"an enemy has a fish", Grab(2, kFish), {}},
                    {"he drops a fish", [this] { Grab(1, kFish)(), Place(1, kAway)(); }, Kill(2, 1)}};
        }
        if (mode == "mode7") {
            return {{"he wears the hat", Grab(1, kHat), {}},
                    {"an enemy gets the hat", {}, Grab(2, kHat)},
                    {"he loses the hat", Grab(1, kHat), Kill(2, 1)}};
        }
        if (mode == "mode3") return {{"he is out", {}, Kill(2, 1)}, {"an enemy is out", {}, Kill(1, 2)}};
        if (mode == "mode8")
            return {{"he earns a bounty", {}, Kill(1, 2)}, {"an enemy earns a bounty", {}, Kill(4, 3)}};
        return {{"nothing", {}, {}},
                {"he is killed", {}, Kill(2, 1)},
                {"he was killed", Kill(2, 1), {}},
                {"his mate is killed", {}, Kill(2, 3)},
                {"an enemy is killed", {}, Kill(1, 2)},
                {"he is back, and killed again", Kill(2, 1), InTurn({Revive(1), Kill(4, 1)})},
                {"an enemy is killed, is back, and killed by another", {}, InTurn({Kill(1, 2), Revive(2), Kill(3, 2)})},
                {"he gets another weapon", {}, Arm(1, 3)},
                {"an enemy gets another weapon", {}, Arm(2, 3)},
                {"he is hastened", {}, Buff(1, kHaste)},
                {"he is hastened for a moment", {}, InTurn({Buff(1, kHaste), Unbuff(1, kHaste)})},
                {"he is hastened no more", Buff(1, kHaste), Unbuff(1, kHaste)},
                {"he is shielded all the time", Buff(1, kShield), {}},
                {"he is stunned", {}, Buff(1, kStun, 3000)},
                {"he is freed", Buff(1, kStun), Unbuff(1, kStun)},
                {"an enemy glows", {}, Buff(2, kGlow)},
                {"an enemy glows no more", Buff(2, kGlow), Unbuff(2, kGlow)},
                {"he is placed", {}, Place(1, {-21, 0, -10})},
                {"an enemy is placed", {}, Place(2, {21, 0, 10})},
                {"an enemy fires on", [this] { Arm(2, 1)(), Act(2, kFires)(); }, {}},
                {"an enemy ceases fire", [this] { Arm(2, 1)(), Act(2, kFires)(); }, Act(2, kCeases)},
                {"an enemy fires as he dies, and is back", {}, InTurn({Act(2, kFires), Kill(1, 2), Revive(2)})},
                {"an enemy leaves", {}, Say(2, MSGID_C2BATTLE_EXIT_ROOM_REQ, C2BattleEnterRoomReq())},
                {"somebody comes",
                 {},
                 [this] {
                     Room().Tell(Room().Add(1002, 2, {10, 0, 0}), EActorInfoParseType_All);
                 }},
                {"he zooms out", Press("ZoomBtn"), Release()},
                {"he throws a grenade", {}, InTurn({Press("Skills/SecondSkillBtn"), Release()})}};
    }

    static bool MayDiffer(const std::string& place) {
        // How much of a buff has passed, as only its end is told again; whom the dead player watches; tips, which come
        // with their news; the mark of a hat that has been announced; and the particles that wait for the next effect.
        constexpr std::string_view kPlaces[] = {"/Buffs/",     "/WeaponBuff/",           "camera",
                                                "/WatchMask/", "IngameBattleTipsWindow", "CowHatPreCreateNode",
                                                "HatSign",     "GlobalParticlePool"};
        return std::ranges::any_of(kPlaces, [&](std::string_view part) { return place.find(part) != place.npos; });
    }

    /// All that the player sees and can do in the end.
    Facts Run(const std::string& mode, const std::vector<Story>& stories, float gap, bool fails) {
        if (!EnterBattle(mode)) {
            ADD_FAILURE() << "no battle";
            return {};
        }
        Play(4);
        for (const Story& story : stories) {
            if (story.ahead) story.ahead();
        }
        Play(0.5f);
        bool& failure = hangs ? server.isStuck : isBroken;
        failure = fails;
        Play(0.1f);
        for (const Story& story : stories) {
            if (story.meanwhile) story.meanwhile();
        }
        Play(gap);
        failure = false;
        Play(8);
        Facts facts = BattleView::See();
        Play(2.3f);
        // What only passes by is none.
        const Facts later = BattleView::See();
        std::erase_if(facts, [&](const auto& fact) {
            const auto found = later.find(fact.first);
            return found == later.end() || found->second != fact.second || MayDiffer(fact.first);
        });
        facts.merge(view.TryControls());
        EXPECT_THAT(TakeErrors(), ::testing::IsEmpty());
        EXPECT_TRUE(LeaveBattle());
        return facts;
    }

    void Compare(const std::string& mode, const std::vector<Story>& stories, float gap) {
        // The first battles of a mode show more tips.
        Eval("function BattleDataGetBattleModelRound() return 99 end");
        std::string names;
        for (const Story& story : stories) names += story.name + "; ";
        SCOPED_TRACE(Format("{0}: {1}a {2} of {3} s, {4} sync mode, weapon {5}", mode, names, hangs ? "hiccup" : "gap",
                            gap, server.options.newSyncMode ? "new" : "old", server.options.weaponSkin));
        const Facts usual = Run(mode, stories, gap, false);
        EXPECT_EQ(BattleView::Differences(usual, Run(mode, stories, gap, true)), "");
    }

    /// Each story by itself.
    void CompareAll(const std::vector<float>& gaps) {
        std::mt19937 random(FirstSeed());
        for (int round = 0; round < Scale(); ++round) {
            for (const char* mode : {"mode1", "mode5", "mode2", "mode7", "mode3", "mode8"}) {
                for (const Story& story : StoriesOf(mode)) {
                    server.options.newSyncMode = random() % 2 == 1;
                    server.options.weaponSkin = 3'000'001 + 100 * server.options.ownedWeapons[random() % 10];
                    Compare(mode, {story}, gaps[random() % gaps.size()]);
                }
            }
        }
    }

    bool isBroken = false;
    /// Whether the link of `Compare` only hangs.
    bool hangs = false;
    UIDriver ui{[this] { RunFrames(1); }};
    BattleView view{[this] { RunFrames(1); }};

private:
    /// The client tries again each second.
    void HoldLinkBroken() {
        if (isBroken) server.CutLink(Room().players[0]);
    }
};

TEST_F(BrokenLinkTest, ChangesNothingThatThePlayerSeesOrCanDo) {
    StartGame();
    if (Scale() > 1) return CompareAll({0.5f, 1, 1.5f, 2, 2.5f, 3, 3.5f});
    constexpr int32_t kHaste = 601, kGlow = 605;
    Compare("mode1",
            {{"he is hastened", {}, Buff(1, kHaste)},
             {"an enemy glows", {}, Buff(2, kGlow)},
             {"an enemy ceases fire", Act(4, 701), Act(4, 702)},
             {"he throws a grenade", {}, InTurn({Press("Skills/SecondSkillBtn"), Release()})}},
            2);
    // Nobody comes back there.
    Compare("mode3", {{"he is killed", {}, Kill(2, 1)}, {"his killer's neighbour is killed", {}, Kill(2, 3)}}, 1);
    server.options.newSyncMode = true;
    Compare("mode5",
            {{"he loses the ball", [this] { TakeBall(1)(), Play(0.3f), Place(1, kAway)(); }, Kill(2, 1)},
             {"an enemy is placed", {}, Place(4, {21, 0, 10})},
             {"his mate is hastened", Buff(3, kHaste), {}}},
            1);
}

TEST_F(BrokenLinkTest, ChangesNothingWhenItOnlyHangs) {
    StartGame();
    hangs = true;
    if (Scale() > 1) return CompareAll({2, 4, 8});
    constexpr int32_t kHaste = 601;
    Compare("mode1",
            {{"he is back, and killed again", Kill(2, 1), InTurn({Revive(1), Kill(4, 1)})},
             {"an enemy fires as he dies, and is back", {}, InTurn({Act(2, 701), Kill(1, 2), Revive(2)})}},
            1);
    Compare("mode5",
            {{"two enemies pass the ball", TakeBall(2), InTurn({Kick(2), TakeBall(4), Kick(4), TakeBall(2)})},
             {"he is hastened for a moment", {}, InTurn({Buff(1, kHaste), Unbuff(1, kHaste)})}},
            1);
}

TEST_F(BrokenLinkTest, TellsTheOthersOfATriggerThatWasLetGo) {
    constexpr int32_t kFires = 701, kCeases = 702;
    const auto told = [this] {
        return Decode<C2BattleActionReq>(Room().players[0].lastBodies[MSGID_C2BATTLE_ACTION_REQ]).actionTblId;
    };
    for (const bool letsGo : {true, false}) {
        ASSERT_TRUE(EnterBattle());
        Play(3);
        Press("FireButton")();
        Play(0.3f);
        EXPECT_EQ(told(), kFires);
        server.CutLink(Room().players[0]);
        if (letsGo) ui.Release();
        Play(3);
        EXPECT_EQ(told(), letsGo ? kCeases : kFires);
        ui.Release();
        ASSERT_TRUE(LeaveBattle());
    }
}

/// The others would have to wait for him until the server's patience ends.
TEST_F(BrokenLinkTest, HoldsNoOpeningUp) {
    server.options.opening = true;
    AskForBattle();
    ASSERT_TRUE(PlayUntil([this] { return server.LastRoom() && Room().players[0].entered; }, 20));
    const auto ends = [] { return GetSceneInfo()->GetSceneStatus() == ESceneStatus_WaitAllStart; };
    ASSERT_TRUE(PlayUntil([&] { return isBroken = true, ends(); }, 20));
    Play(0.2f);
    isBroken = false;
    EXPECT_TRUE(PlayUntil([] { return Battle().UnlockMove && !Battle().Pause(); }, 4));
}

/// As after a restart of the game.
TEST_F(BrokenLinkTest, WhoEntersDeadWatchesTheOthers) {
    AskForBattle("mode3");
    ASSERT_TRUE(PlayUntil([this] { return server.LastRoom(); }));
    Room().Find(1)->SetStatus(EActorStatus_Dead);
    ASSERT_TRUE(PlayUntil([] { return Quillory::LocalPlayer() && Battle().UnlockMove; }));
    Play(4);
    EXPECT_TRUE(ShowsDeathWindow());
    EXPECT_TRUE(LocalPlayer().watchPlayerComponent()->GetObservedPlayer());
}

/// The same for the monster mode, whose service holds its clock for a pause.
class MonsterLinkTest : public MonsterBattleTest {
protected:
    /// Until he is back.
    void BreakLink(const Delegate<void()>& meanwhile) {
        const int entries = Entries();
        server.CutLink(Room().players[0]);
        meanwhile();
        ASSERT_TRUE(PlayUntil([&] { return Entries() > entries; }, 5));
        Play(0.5f);
    }
    int Entries() { return Room().players[0].counts[MSGID_C2BATTLE_ENTERROOM_REQ]; }
    bool ClockRuns() {
        const int64_t end = Room().endTime;
        Play(0.5f);
        return Room().endTime == end;
    }
};

TEST_F(MonsterLinkTest, KeepsPausesAndDeaths) {
    ASSERT_TRUE(EnterEmptyCave());
    EXPECT_TRUE(ClockRuns());
    for (const bool pauses : {true, false}) {
        BreakLink([&] { TimeManager::PauseFightGame(pauses); });
        EXPECT_EQ(Battle().Pause(), pauses);
        EXPECT_EQ(ClockRuns(), !pauses);
    }
    const auto& clock = *OfScene<SceneTimeComponent>();
    const int64_t held = clock.TotalPauseTimeMS;
    TimeManager::PauseFightGame(true);
    Play(5);
    BreakLink([] {});
    TimeManager::PauseFightGame(false);
    EXPECT_GT(clock.TotalPauseTimeMS, held + 5000);

    BreakLink([this] { Room().Hurt({.srcIndex = 1'000'000, .desIndex = 1, .damage = 1'000'000}); });
    EXPECT_TRUE(ShowsDeathWindow());
    EXPECT_TRUE(Battle().Pause());
}

/// His own client gave it to him, so nobody tells it again.
TEST_F(MonsterLinkTest, KeepsABuffWithItsGauge) {
    constexpr int32_t kHaste = 601;
    ASSERT_TRUE(EnterBattle("mode4"));
    Play(3);
    LocalPlayer().buffComponent()->AddBuff(kHaste, TimeManager::GetServerTime() + 10'000, 1, 1);
    const auto& view = need(SceneObject::FindObjectOfType<IngameBaseView>(), "main view");
    Play(0.5f);
    for (int links = 0; links < 2; ++links) {
        EXPECT_TRUE(view.buffTimeObj->ActiveInHierarchy());
        EXPECT_TRUE(LocalPlayer().buffComponent()->CheckHaveBuff(kHaste, 1));
        BreakLink([] {});
    }
    BreakLink([this] { clock.Advance(9); });
    EXPECT_FALSE(view.buffTimeObj->ActiveInHierarchy()) << "it ended while the game stood still";
}

}  // namespace
}  // namespace Quillory
