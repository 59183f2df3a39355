#include "testserver/battles/endurance/ScenarioTest.h"

#include "battle/BattleWorld.h"
#include "battle/weapons/OperatorControllerNew.h"
#include "engine/application/Screen.h"
#include "engine/files/Preferences.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

using namespace PbProtocol;

namespace {

constexpr int32_t kBall = 5;

}  // namespace

ScenarioTest::ScenarioTest() {
    server.options.puppets = 3;
    server.options.battleSeconds = 600;
    Screen::SetSize(1280, 720);
    // With auto-fire, the player would shoot the enemy in the crosshair.
    Preferences::SetInt("FireMode", OperatorControllerNew::kManualFire);
}

ScenarioTest::ScenarioEvent ScenarioTest::Sequence(const std::vector<ScenarioEvent>& events) {
    return [=, this] {
        for (const auto& event : events) event(), Play(0.3f);
    };
}

ScenarioTest::ScenarioEvent ScenarioTest::Kill(int32_t killer, int32_t victim) {
    return [=, this] { Room().Hurt({.srcIndex = killer, .desIndex = victim, .damage = 1'000'000}); };
}
ScenarioTest::ScenarioEvent ScenarioTest::OnActor(int32_t index, const Delegate<void(TestServing::Actor&)>& event) {
    return [=, this] {
        if (TestServing::Actor* actor = Room().Find(index)) event(*actor);
    };
}
ScenarioTest::ScenarioEvent ScenarioTest::Revive(int32_t index) {
    return OnActor(index, [this](TestServing::Actor& actor) { Room().Revive(actor); });
}
ScenarioTest::ScenarioEvent ScenarioTest::AddBuff(int32_t index, int32_t buff, int32_t milliseconds) {
    return OnActor(index, [=, this](TestServing::Actor& actor) { Room().AddBuff(actor, buff, milliseconds); });
}
ScenarioTest::ScenarioEvent ScenarioTest::RemoveBuff(int32_t index, int32_t buff) {
    return OnActor(index, [=, this](TestServing::Actor& actor) { Room().RemoveBuff(actor, buff); });
}
ScenarioTest::ScenarioEvent ScenarioTest::Place(int32_t index, const Vector3& position) {
    return OnActor(index, [=, this](TestServing::Actor& actor) {
        actor.Place(position, 90);
        Room().SendActor(actor, EActorInfoParseType_Position);
    });
}

ScenarioTest::ScenarioEvent ScenarioTest::SetWeapon(int32_t player, int32_t weapon) {
    return SendAs(player, MSGID_C2BATTLE_CHANGE_WEAPON_REQ,
                  C2BattleActorChangeWeaponReq{.weaponSkinId = 3'000'001 + 100 * weapon});
}
ScenarioTest::ScenarioEvent ScenarioTest::PerformAction(int32_t player, int32_t action) {
    return SendAs(player, MSGID_C2BATTLE_ACTION_REQ,
                  C2BattleActionReq{.actionTblId = action, .actorIndex = player, .isAction = true});
}
ScenarioTest::ScenarioEvent ScenarioTest::PickUp(int32_t player, int32_t item) {
    return [=, this] {
        C2BattleActionReq request{.actionTblId = 231, .actorIndex = player, .isAction = true};
        for (const auto& [index, actor] : Room().actors) {
            if (actor.info.actorBaseData->actorItemId != item || !request.actionData.Make().target.empty()) continue;
            request.actionData.Make().target.Add() = {.index = index};
        }
        SendAs(player, MSGID_C2BATTLE_ACTION_REQ, request)();
    };
}

ScenarioTest::ScenarioEvent ScenarioTest::TakeBall(int32_t player) {
    return SendAs(player, MSGID_C2BATTLE_CATCHFOOTBALL_REQ, C2BattleCatchFootballReq{.playerIndex = player});
}
ScenarioTest::ScenarioEvent ScenarioTest::Kick(int32_t player) {
    C2BattleActionReq kick{.actionTblId = 243, .actorIndex = player, .dataMask = 8, .isAction = true};
    kick.actionData.Make().path.Add() = {};
    kick.actionData->path.Add() = {.x = 800, .w = 100};
    kick.actionData->time = 1;
    return [=, this] {
        SendAs(player, MSGID_C2BATTLE_ACTION_REQ, kick)();
        Room().Find(kBall)->Place({8, 0, 0}, 0);
    };
}
ScenarioTest::ScenarioEvent ScenarioTest::Score(int32_t player) {
    return SendAs(player, MSGID_C2BATTLE_FOOTBALLGOAL_REQ,
                  C2BattleFootballGoalReq{.playerIndex = player, .doorCamp = player % 2 + 1});
}

ScenarioTest::ScenarioEvent ScenarioTest::Press(const std::string& control) {
    // Ignore failures: some weapons have no scope, so the button is missing.
    return [=, this] { (void)ui.Press("IngameBaseWindow/DynamicRoot/" + control); };
}
ScenarioTest::ScenarioEvent ScenarioTest::Release() {
    return [this] { ui.Release(); };
}

std::vector<ScenarioTest::Scenario> ScenarioTest::ScenariosOf(const std::string& mode) {
    constexpr int32_t kHaste = 601, kShield = 602, kStun = 604, kGlow = 605;
    constexpr int32_t kFish = 2001, kHat = 2002, kStartFiring = 701, kStopFiring = 702;
    if (mode == "mode5") {
        return {
            {"the player takes the ball", {}, TakeBall(1)},
            {"the player has the ball", TakeBall(1), {}},
            {"the player loses the ball", [this] { TakeBall(1)(), Play(0.3f), Place(1, kFarAway)(); }, Kill(2, 1)},
            {"an enemy takes the ball", {}, TakeBall(2)},
            {"an enemy has the ball", TakeBall(2), {}},
            {"an enemy loses the ball", TakeBall(2), Kill(1, 2)},
            {"an enemy kicks the ball", TakeBall(2), Kick(2)},
            {"an enemy takes and kicks the ball", {}, Sequence({TakeBall(2), Kick(2)})},
            {"an enemy takes the ball and dies immediately", Place(2, {-1, 0, 0}), Sequence({TakeBall(2), Kill(1, 2)})},
            {"an enemy passes the ball to another enemy", TakeBall(4), Sequence({Kick(4), TakeBall(2)})},
            {"two enemies pass the ball", TakeBall(2), Sequence({Kick(2), TakeBall(4), Kick(4), TakeBall(2)})},
            {"an enemy scores", TakeBall(2), Score(2)},
            {"the next round starts", [this] { TakeBall(2)(), Play(0.5f), Score(2)(), Play(5); }, {}}};
    }
    if (mode == "mode2") {
        return {{"the player picks up a fish", {}, PickUp(1, kFish)},
                {"an enemy carries a fish", PickUp(2, kFish), {}},
                {"the player drops a fish", [this] { PickUp(1, kFish)(), Place(1, kFarAway)(); }, Kill(2, 1)}};
    }
    if (mode == "mode7") {
        return {{"the player wears the hat", PickUp(1, kHat), {}},
                {"an enemy picks up the hat", {}, PickUp(2, kHat)},
                {"the player loses the hat", PickUp(1, kHat), Kill(2, 1)}};
    }
    if (mode == "mode3")
        return {{"the player is eliminated", {}, Kill(2, 1)}, {"an enemy is eliminated", {}, Kill(1, 2)}};
    if (mode == "mode8")
        return {{"the player earns a bounty", {}, Kill(1, 2)}, {"an enemy earns a bounty", {}, Kill(4, 3)}};
    return {{"nothing happens", {}, {}},
            {"the player is killed", {}, Kill(2, 1)},
            {"the player is already dead", Kill(2, 1), {}},
            {"a teammate is killed", {}, Kill(2, 3)},
            {"an enemy is killed", {}, Kill(1, 2)},
            {"the player respawns and is killed again", Kill(2, 1), Sequence({Revive(1), Kill(4, 1)})},
            {"an enemy is killed, respawns, and is killed by another player",
             {},
             Sequence({Kill(1, 2), Revive(2), Kill(3, 2)})},
            {"the player changes weapons", {}, SetWeapon(1, 3)},
            {"an enemy changes weapons", {}, SetWeapon(2, 3)},
            {"the player is faster", {}, AddBuff(1, kHaste)},
            {"the player is faster for a moment", {}, Sequence({AddBuff(1, kHaste), RemoveBuff(1, kHaste)})},
            {"the player stops being faster", AddBuff(1, kHaste), RemoveBuff(1, kHaste)},
            {"the player keeps a shield", AddBuff(1, kShield), {}},
            {"the player is stunned", {}, AddBuff(1, kStun, 3000)},
            {"the player recovers from a stun", AddBuff(1, kStun), RemoveBuff(1, kStun)},
            {"an enemy glows", {}, AddBuff(2, kGlow)},
            {"an enemy stops glowing", AddBuff(2, kGlow), RemoveBuff(2, kGlow)},
            {"the player is teleported", {}, Place(1, {-21, 0, -6})},
            {"an enemy is teleported", {}, Place(2, {21, 0, 10})},
            {"an enemy keeps firing", [this] { SetWeapon(2, 1)(), PerformAction(2, kStartFiring)(); }, {}},
            {"an enemy stops firing", [this] { SetWeapon(2, 1)(), PerformAction(2, kStartFiring)(); },
             PerformAction(2, kStopFiring)},
            {"an enemy dies while firing, and respawns",
             {},
             Sequence({PerformAction(2, kStartFiring), Kill(1, 2), Revive(2)})},
            {"an enemy leaves", {}, SendAs(2, MSGID_C2BATTLE_EXIT_ROOM_REQ, C2BattleEnterRoomReq())},
            {"an actor joins",
             {},
             [this] {
                 Room().SendActor(Room().Add(1002, 2, {10, 0, 0}), EActorInfoParseType_All);
             }},
            {"the player zooms out", Press("ZoomBtn"), Release()},
            {"the player throws a grenade", {}, Sequence({Press("Skills/SecondSkillBtn"), Release()})}};
}

bool ScenarioTest::MayDiffer(const std::string& factName) const {
    // Don't compare these after a reconnect: buff timers, because the server only sends when a buff ends; the camera of
    // a dead player, which may follow somebody else; messages about events that the client has missed; the marker for
    // the next hat; and pooled particles.
    constexpr std::string_view kIgnoredNames[] = {"/Buffs/",     "/WeaponBuff/",           "camera",
                                                  "/WatchMask/", "IngameBattleTipsWindow", "CowHatPreCreateNode",
                                                  "HatSign",     "GlobalParticlePool"};
    return std::ranges::any_of(kIgnoredNames,
                               [&](std::string_view part) { return factName.find(part) != factName.npos; });
}

std::string ScenarioTest::NamesOf(const std::vector<Scenario>& scenarios) {
    std::string names;
    for (const Scenario& scenario : scenarios) names += scenario.name + "; ";
    return names;
}

ScenarioTest::Facts ScenarioTest::PlayScenarios(const std::string& mode, const std::vector<Scenario>& scenarios,
                                                float seconds, const Delegate<void(bool)>& fail) {
    // The first battles of a mode show more tips, so pretend that the player has already played many.
    Eval("function BattleDataGetBattleModelRound() return 99 end");
    if (!EnterBattle(mode)) {
        ADD_FAILURE() << "the battle should start";
        return {};
    }
    // Start at the same server time in both battles, so that timed events happen at the same moment.
    EXPECT_TRUE(PlayUntil([this] { return Room().now >= Room().startTime + 5000; }));
    for (const Scenario& scenario : scenarios) {
        if (scenario.before) scenario.before();
    }
    Play(0.5f);
    if (fail) fail(true);
    Play(0.1f);
    for (const Scenario& scenario : scenarios) {
        if (scenario.duringFailure) scenario.duringFailure();
    }
    Play(seconds);
    if (fail) fail(false);
    Play(8);
    Facts facts = BattleView::Capture();
    Play(2.3f);
    // Ignore everything that is still changing.
    const Facts later = BattleView::Capture();
    std::erase_if(facts, [&](const auto& fact) {
        const auto found = later.find(fact.first);
        return found == later.end() || found->second != fact.second || MayDiffer(fact.first);
    });
    // Reset the scores, or the match might end, for example because the player has worn the hat for long enough.
    Room().scores.clear();
    facts.merge(view.TryControls());
    EXPECT_THAT(TakeErrors(), ::testing::IsEmpty());
    EXPECT_TRUE(LeaveBattle());
    return facts;
}

}  // namespace Quillory
