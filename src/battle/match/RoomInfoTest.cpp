#include "battle/TimeManager.h"
#include "battle/match/testing/MatchMessagesTest.h"
#include "protocol/messages/TablesAToF.h"

namespace Quillory {

using namespace PbProtocol;
using RoomInfoTest = MatchMessagesTest;

namespace {

// IDs of table rows.
constexpr int32_t kBotBehaviour = 4, kSkill = 5, kWeaponSkin = 30, kWeapon = 3;

/// ID of the local player.
constexpr int64_t kLocalPlayer = 100;
constexpr int32_t kWeaponLevel = 2;

struct NewActor {
    int32_t index = 0;
    int32_t camp = 1;
    /// 0 for a bot.
    int64_t playerId = 0;
    int32_t type = EActorType_Role;
};

/// Returns the data of an actor with a skill and a weapon.
ActorInfo RoomActor(const NewActor& newActor) {
    ActorInfo actor{.index = newActor.index};
    actor.actorBaseData.Make() = {
        .camp = newActor.camp, .actorType = newActor.type, .id = newActor.playerId, .agentId = kBotBehaviour};
    actor.equipData.Make() = {.weaponSkinId = kWeaponSkin, .weaponLevel = kWeaponLevel, .skillId = kSkill};
    return actor;
}

}  // namespace

/// A room with the local player and a teammate, and with a summoned actor, which doesn't count as a player. Two other
/// actors lack a part of their data.
class RoomResourcesTest : public MatchMessagesTest {
protected:
    static constexpr int32_t kSkillAction = 50, kBullet = 8, kBotTree = 40, kTeammate = 2;

    void SetUp() override {
        // With six players in three camps, the local player has exactly one teammate.
        SetMode({.score_type = EGameModeType_BattleRoyaleMulti, .player_num = 6, .campcnt = 3});
        AddTable(SkillInfos{.infos = {{.tblId = kSkill, .skill_actionid = kSkillAction}}});
        AddTable(WeaponSkin{
            .infos = {
                {.tblId = kWeaponSkin, .weaponDataId = kWeapon, .muzzle_efx = "Flash", .bullet_model = kBullet}}});
        AddTable(WeaponInfos{.infos = {{.tblId = kWeapon, .templateId = 11, .templateId3 = 13}}});
        AddTable(AIInfos{.infos = {{.tblId = kBotBehaviour, .btroot = kBotTree}}});
        StartManagers();

        battle->localPlayerId = kLocalPlayer;
        const ActorInfo player = RoomActor({.index = 1, .playerId = kLocalPlayer});
        const ActorInfo teammate = RoomActor({.index = kTeammate, .playerId = kLocalPlayer + 1});
        const ActorInfo summoned = RoomActor({.index = 9, .type = EActorType_SummonAttack});
        const ActorInfo withoutData{.index = 8};
        ActorInfo unarmedBot = RoomActor({.index = 6, .camp = 2});
        unarmedBot.equipData.Clear();
        battle->OnEnterFight({.sceneId = 1,
                              .sceneTblId = 1,
                              .camp = 1,
                              .actorInfoList = {summoned, withoutData, player, unarmedBot, teammate},
                              .matchTagFlag = EMatchTagFlag_WarmMatch | EMatchTagFlag_NewPlayer});
        EXPECT_EQ(TakeErrors().size(), 2u) << "should report `withoutData` and `unarmedBot`";
    }
};

TEST_F(RoomResourcesTest, ListsPlayersAndBotsOfCurrentRoom) {
    EXPECT_EQ(Info()._actorList.size(), 3u) << "should contain the player, the teammate and the unarmed bot";
    EXPECT_EQ(Info().friendPlayerIndex, uint64_t{kTeammate});
    EXPECT_EQ(Info().matchTagFlag, "对局性质1.0:温暖局") << "should only contain the first of the two flags";

    battle->OnEnterFight({.sceneId = 2, .sceneTblId = 1});
    EXPECT_TRUE(Info()._actorList.empty()) << "should not keep actors of a room that was never entered";
}

TEST_F(RoomResourcesTest, CollectsActionsOfSkills) {
    EXPECT_EQ(Info()._skillActorIdList[kSkillAction], (std::vector{0, 2}))
        << "should contain the positions of the player and the teammate in `_actorList`";
    EXPECT_EQ(Info()._skillActonIdDic[kSkill][kSkillAction], 3) << "should also count the summoned actor";
}

TEST_F(RoomResourcesTest, CollectsWeaponsAndBotTrees) {
    EXPECT_EQ(Info()._bulletList[kBullet], 30) << "10 for each of the three actors with a weapon";
    EXPECT_EQ(Info()._weaponActionIdList, (std::vector{11, 13}));
    EXPECT_EQ(Info().AIBTRootList, std::vector{kBotTree});
}

TEST_F(RoomInfoTest, InvalidFieldsOfMonsterLevelAreSkipped) {
    SetMode({.score_type = EGameModeType_PVE});
    PveInfoData level{.tblId = 2};
    level.monster_id_array.Make().strlist = {"4|x|6"};
    // The first text should have a fifth field. The second one contains pairs that start with the ID of an item, but
    // the last pair is incomplete.
    level.scene_entity_drop_config.Make().strlist = {"1|2", "70|1|71|1|72"};
    AddTable(PveInfo{.infos = {level}});
    StartManagers();
    battle->OnEnterFight({.sceneTblId = 1, .pveCurId = level.tblId});
    EXPECT_EQ(TakeErrors().size(), 2u) << "should report the monster \"x\", and the missing field";
    EXPECT_EQ(Info().CurrentLevelMonsterIdList, (std::vector{4, 6}));
    EXPECT_EQ(Info().CurrentLevelSceneItemIdList, (std::vector{70, 71}));
}

TEST_F(RoomInfoTest, ListsWeaponsOfLocalPlayer) {
    SetMode({.score_type = EGameModeType_PVE});
    PveInfoData level{.tblId = 2};
    level.monster_id_array.Make().strlist = {"4"};
    AddTable(PveInfo{.infos = {level}});
    AddTable(WeaponSkin{.infos = {{.tblId = kWeaponSkin, .weaponDataId = kWeapon}}});
    StartManagers();
    battle->localPlayerId = kLocalPlayer;
    battle->OnEnterFight(
        {.sceneTblId = 1,
         .actorInfoList = {RoomActor({.index = 1, .playerId = kLocalPlayer})},
         .weaponDataList = {{.weaponId = 7, .weaponSkinIds = {70, 71}}, {.weaponId = 8, .useCount = 1}},
         .pveCurId = level.tblId});
    EXPECT_EQ(Info().weaponItems, (std::map<int32_t, std::vector<int32_t>>{{kWeapon, {kWeaponSkin}}, {7, {70, 71}}}))
        << "should contain the weapon that the player holds, but not weapon 8, which has a `useCount`";
    EXPECT_EQ(Info().weaponLevel[kWeapon].level, kWeaponLevel);
}

TEST_F(RoomInfoTest, PlayersReviveAtTimesOfRule) {
    // `param2` is the delay after a death. The times in `param6`, in seconds after the start of the round, replace it.
    GameRuleInfoData rule{.tblId = 1, .rule_emum_id = EGRT_Revive, .param2 = 8};
    rule.param6.Make().values = {30, 60};
    AddTable(GameRuleInfo{.infos = {rule}});
    GameModeInfosData mode{.score_type = 1};
    mode.game_rules.Make().values = {1};
    SetMode(mode);
    StartManagers();
    EXPECT_EQ(Info().ReviveTime(), 5) << "should be the default before the rules of the mode are known";
    constexpr int64_t kRoundStart = 1'000'000;
    battle->OnEnterFight({.sceneTblId = 1, .roundBeginTime = kRoundStart});
    // After 35.2 s, 24.8 s are left until the second time. This is rounded down.
    for (const auto& [passedMs, remaining] : {std::pair(0, 30), {35'200, 24}, {60'000, 0}}) {
        TimeManager::SetServerTime(kRoundStart + passedMs);
        EXPECT_EQ(Info().ReviveTime(), remaining) << passedMs << " ms after the start of the round";
    }
}

}  // namespace Quillory
