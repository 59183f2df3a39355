#include "battle/server/GameServer.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/messages/TablesQToW.h"
#include "protocol/profile/TableValues.h"
#include "testserver/testing/SampleBattleTest.h"

namespace Quillory {
namespace {

using ::testing::ElementsAre;
using ::testing::HasSubstr;

/// Tests the server inside the game. A Lua script in the lobby sends requests to it, and records the answers in
/// `heard`. Outside a battle, the script receives every answer.
class LocalServerTest : public SampleBattleTest {
protected:
    void SetUp() override {
        StartGame();
        Eval(R"(
            local function Long(bytes) return Util.Fixed64StringToString(bytes) end
            -- Names for the sent part of an actor's data (sums of EActorInfoParseType), and for EActorStatus.
            local parts = {[383] = "role data", [25] = "item data", [18] = "health and status", [2] = "health"}
            local statuses = {"normal", "dead", "destroyed"}
            local function Actor(actor)
                local health, status = actor.propertyData[1], actor.actorStatus.status
                return ("%d (%s): %s, %s"):format(
                    actor.index, parts[actor.parseType] or actor.parseType, statuses[status] or status,
                    not health and "no health" or health.now == health.maxValue and "full health" or "hurt")
            end
            local readers = {
                [983044] = {"Battle2OthersSceneInfoRes", function(m) return "match " .. Long(m.playerId) end},
                [65538] = {"Battle2CRoomInfoNotify", function(m) return "room " .. m.gameMode .. " " .. Long(m.roundOverTime) end},
                [65542] = {"Battle2CActorInfoNotify", function(m)
                    last = m.actorInfoList[#m.actorInfoList]
                    assert(m.sceneStatus == 9)
                    return "actor " .. Actor(last)
                end},
                [65554] = {"C2BattleActionReq", function(m) return "action " .. m.actorIndex end},
                [65558] = {"Battle2CRoomScoreInfoNotify", function(m)
                    local text = "scores"
                    for _, camp in ipairs(m.campScoreInfos) do text = text .. " " .. camp.camp .. "=" .. camp.scoreValue end
                    return text
                end},
                [65559] = {"Battle2CActorBattleInfoNotify", function(m) return "kills " .. m.actorBattleInfos[1].killCount end},
                [65561] = {"Battle2CKillInfoNotify", function(m) return m.killer .. " killed " .. m.killed end},
                [65562] = {"Battle2CDamageInfoNotify", function(m) return "echo " .. m.damageList[1].damage end},
                [65563] = {"Battle2CDropEntityNotify", function(m) return "carries " .. m.dropEntityList[1].entity[1] end},
                [65574] = {"B2CBattleForResCoolDown", function(m) return "end " .. m.priorityCamp end},
            }
            -- Actions that summon something.
            BOT, FISH = 11, 13
            heard = {}
            for id, reader in pairs(readers) do
                Network.On(id, reader[1], function(message)
                    table.insert(heard, reader[2](message))
                    if onHeard then onHeard() end
                end)
            end
            function Heard()
                local text = table.concat(heard, "; ")
                heard = {}
                return text
            end
            function Enter(scene) Network.Send(15, 983214, "C2LobbyStartBattleReq", {sceneTblId = scene or 1}) end
            function Login() Network.Send(1, 65537, "C2BLoginBattleReq", {playerId = 2}) end
            function EnterRoom() Network.Send(1, 65541, "C2BattleEnterRoomReq", {sceneId = 1}) end
            function Act(request) Network.Send(1, 65553, "C2BattleActionReq", request) end
            function Pick(picker, item)
                Act({actionTblId = 10, actorIndex = picker, isAction = true, actionData = {target = {{index = item}}}})
            end
            function Hit(source, target, part)
                Network.Send(1, 65566, "C2BDamageInfoReq",
                             {damageList = {{srcIndex = source, desIndex = target, damage = 7, part = part or 0}}})
            end
            function HitUntilDown(source, target)
                repeat
                    heard = {}
                    Hit(source, target, 1)
                until #heard ~= 2
            end
            Util.OnLoginLobby(0, Util.StringToFixed64String("8589934594"), TimeManager.GetServerTime())
            Util.TurnServer(true))");
    }

    /// The server returns each hit to the clients, with its damage. If this is the only answer to `Hit`, the hit had no
    /// effect.
    static constexpr const char* kHitWithoutEffect = "echo 7";

    /// Sends requests. Returns the answers in the order of their arrival, in the short form that `readers` defines.
    static std::string Answers(const std::string& requests) { return Eval(requests + " return Heard()"); }
};

/// Runs each test twice: first with a new server, then with a server that was reset after a battle.
class NewAndResetServerTest : public LocalServerTest, public ::testing::WithParamInterface<bool> {
protected:
    void SetUp() override {
        LocalServerTest::SetUp();
        const bool isReset = GetParam();
        if (!isReset) return;
        Answers("Enter() Login() EnterRoom() Offline.Summon(BOT, {0, 0, 0})");
        ClearGuideEntity();
    }
};
INSTANTIATE_TEST_SUITE_P(Servers, NewAndResetServerTest, ::testing::Values(false, true),
                         [](const auto& isReset) { return isReset.param ? "Reset" : "New"; });

TEST_P(NewAndResetServerTest, IgnoresEarlyAndInvalidRequests) {
    EXPECT_EQ(Answers("Login() EnterRoom() Hit(2, 2) Offline.Summon(BOT, {0, 0, 0})"), "") << "there is no match yet";
    EXPECT_EQ(Answers("Enter()"), "match 2");
    EXPECT_EQ(Answers("Network.Send(1, 65537, 'C2BLoginBattleReq')"), "") << "the login has no player";
    Answers("Login() EnterRoom()");
    EXPECT_EQ(Answers("Act({actionTblId = 99999, actorIndex = 2})"), "") << "the action is unknown";
    EXPECT_EQ(Answers("Act({actionTblId = BOT, actorIndex = -1})"), "") << "the actor is unknown";
}

TEST_P(NewAndResetServerTest, PlayerEntersRoom) {
    Answers("Enter()");
    // The player is actor 2. The room has game mode 6, and its round never ends (-1).
    EXPECT_EQ(Answers("Login() EnterRoom()"), "room 6 -1; actor 2 (role data): normal, full health");
    // Positions are sent in centimetres, and each part of a quaternion as (part + 1) * 100.
    EXPECT_EQ(Eval("return Util.Fixed64StringToString(last.actorBaseData.id), "
                   "Util.Fixed64StringToString(last.agentData.controlId), last.posData.pos.z, last.posData.dir.w"),
              "8589934594 8589934594 -1000 200");
}

TEST_P(NewAndResetServerTest, SummonedActorsAppear) {
    Answers("Enter() Login() EnterRoom()");
    // Each summoned actor starts an action, which shows that it appears. The first one is a bot.
    EXPECT_EQ(Answers("Offline.Summon(BOT, {1.25, 0, -2.5}, 180)"),
              "actor 3 (role data): normal, full health; action 3");
    EXPECT_EQ(Eval("local p, d = last.posData.pos, last.posData.dir return p.x, p.z, d.y, last.actorBaseData.camp"),
              "125 -250 200 2");

    // The player summons a fish. The request announces further data (`dataMask`), but doesn't contain any. The fish
    // then appears at the default position.
    EXPECT_EQ(Answers("Act({actionTblId = FISH, actorIndex = 2, dataMask = 6, isAction = true})"),
              "actor 4 (item data): normal, no health; action 4");
}

TEST_F(LocalServerTest, DoesNotAnswerWithoutItsRows) {
    EXPECT_EQ(Answers("Enter(999) Login()"), "");
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("scene 999")));

    auto& born = const_cast<std::string&>(Tables().GetGameConfigDataByName("guide_born_position")->valueStr);
    // The player's starting position, as "X|Y|Z" in metres.
    for (const char* broken : {"", "1|2", "1|x|3", "1|nan|3"}) {
        born = broken;
        EXPECT_EQ(Answers("Enter() Login() EnterRoom()"), "") << broken;
        EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("guide_born_position")));
    }
    // Further values are ignored.
    born = " 1.5|0|-2.25e0|9";
    EXPECT_EQ(Eval("Enter() EnterRoom() return last.posData.pos.x, last.posData.pos.z"), "150 -225");
    // The player is the last actor. The index before it belongs to nobody.
    EXPECT_EQ(Answers("Heard() Hit(last.index - 1, last.index)"), kHitWithoutEffect)
        << "no incomplete actor should have been created";
}

TEST_F(LocalServerTest, KilledBotDropsItsFish) {
    Answers("Enter() Offline.Summon(BOT, {4, 0, 5}) for i = 1, 2 do Offline.Summon(FISH, {0, 0, 0}) end");
    // The player is actor 2, the bot 3, and the fish are 4 and 5. The bot takes both, and drops them as 6 and 7.
    EXPECT_EQ(Answers("Pick(3, 4)"), "scores 1=0 2=1; carries 1; actor 4 (item data): destroyed, no health");
    Answers("Pick(3, 5)");
    EXPECT_THAT(Answers("HitUntilDown(2, 3)"),
                ::testing::StartsWith("actor 3 (health and status): dead, hurt; kills 1; 2 killed 3; "
                                      "actor 6 (item data): normal, no health; action 6; "
                                      "actor 7 (item data): normal, no health; action 7; scores 1=0 2=0; echo "));
    EXPECT_EQ(Eval("return last.actorBaseData.actorItemId"), "2001") << "should be a fish";
    EXPECT_EQ(Eval("return last.posData.pos.x"), "400") << "should be where the bot was: 4 m, sent in centimetres";
    EXPECT_EQ(Answers("Hit(2, 3)"), kHitWithoutEffect);
}

TEST_F(LocalServerTest, SendsScoresAfterEachKillThatScores) {
    // Give a point for each kill instead of each fish.
    auto& rule = const_cast<PbProtocol::SceneScoreRuleData&>(*Tables().GetSceneScoreRuleDataByID(1));
    rule.ruletype = PbProtocol::ESceneScoreType_Kill;
    // The player is actor 2, and the bots are 3 and 4.
    Answers("Enter() for i = 1, 2 do Offline.Summon(BOT, {0, 0, 0}) end");
    EXPECT_THAT(Answers("HitUntilDown(2, 3)"), HasSubstr("2 killed 3; scores 1=1 2=0; echo"));
    EXPECT_THAT(Answers("HitUntilDown(2, 4)"), HasSubstr("2 killed 4; scores 1=2 2=0; echo"));
}

TEST_F(LocalServerTest, FirstHitRemovesActorWithoutHealth) {
    Answers("Enter() Offline.Summon(FISH, {0, 0, 0})");
    // The player is actor 2, and the fish 3. The hit doesn't count as a kill.
    EXPECT_THAT(Answers("Hit(2, 3)"),
                ::testing::StartsWith("actor 3 (health and status): destroyed, no health; echo "));
    EXPECT_EQ(Answers("Hit(2, 3)"), kHitWithoutEffect);
}

TEST_F(LocalServerTest, PlayerSurvivesManyHitsAndRecovers) {
    // The bot (actor 3) hits the player (actor 2).
    Answers("Enter() Offline.Summon(BOT, {0, 0, 0}) for i = 1, 500 do Hit(3, 2, 1) end");
    EXPECT_EQ(Eval("return last.actorStatus.status, last.propertyData[1].now > 0"), "1 true");

    // The player's health is restored five seconds after the last hit.
    Play(4.8f);
    EXPECT_EQ(Answers(""), "");
    Play(0.4f);
    EXPECT_EQ(Answers(""), "actor 2 (health): normal, full health");
}

TEST_F(LocalServerTest, ThirdFishStartsFinalCountdown) {
    // The player (actor 2) fights against a bot (3), and picks up two fish (4 and 5) and another one. The server
    // doesn't check whether it exists.
    Answers("Enter() Offline.Summon(BOT, {0, 0, 0}) for i = 1, 2 do Offline.Summon(FISH, {0, 0, 0}) end");
    Answers("Pick(2, 4) Pick(2, 5)");
    EXPECT_EQ(Answers("Pick(2, 77)"), "scores 1=3 2=0; carries 3; end 1");
}

TEST_F(LocalServerTest, SurvivesNewBattleDuringPeriodicMessage) {
    Answers("Enter() Offline.Summon(BOT, {0, 0, 0}) Offline.Summon(BOT, {0, 0, 0}) Hit(3, 2) Hit(2, 3) Hit(2, 4)");

    // The server restores the health of all actors in one go. The first message about it ends the battle and starts the
    // next one.
    Eval("onHeard = function() onHeard = nil Util.ClearGuideEntity() Enter() end");
    Play(5.5f);
    EXPECT_EQ(Answers(""), "actor 2 (health): normal, full health; match 2");
    EXPECT_EQ(Answers("Hit(2, 3)"), kHitWithoutEffect);
}

TEST_F(LocalServerTest, SurvivesResetDuringEachOfItsAnswers) {
    // The requests below cause up to 24 answers. In each run, the script resets the server during another one.
    for (int answer = 1; answer <= 24; ++answer) {
        Eval(Format("local left = {0}", answer) + R"(
            Enter()
            -- A bot (actor 3) that carries a fish and is nearly dead. The server doesn't check whether the fish exists.
            Offline.Summon(BOT, {0, 0, 0})
            Pick(3, 99)
            repeat Hit(2, 3) until last.propertyData[1].now < last.propertyData[1].maxValue / 2
            onHeard = function()
                left = left - 1
                if left == 0 then Util.ClearGuideEntity() end
            end
            -- The bot takes another fish, dies, and drops both.
            Offline.Summon(FISH, {0, 0, 0})
            Pick(3, 4)
            for i = 1, 20 do Hit(2, 3, 1) end
            onHeard = nil
            Util.ClearGuideEntity())");
        RunFrames(1);
        EXPECT_EQ(Answers("Heard() Enter() Util.ClearGuideEntity()"), "match 2");
    }
}

}  // namespace
}  // namespace Quillory
