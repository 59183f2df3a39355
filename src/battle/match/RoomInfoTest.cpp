#include "battle/TimeManager.h"
#include "battle/match/testing/MatchMessagesTest.h"
#include "protocol/messages/TablesAToF.h"

namespace Quillory {

using namespace PbProtocol;
using RoomInfoTest = MatchMessagesTest;

namespace {

ActorInfo RoomActor(int32_t index, int32_t type, int32_t camp, int64_t player) {
    ActorInfo actor{.index = index};
    actor.actorBaseData.Make() = {.camp = camp, .actorType = type, .id = player, .agentId = 4};
    actor.equipData.Make() = {.weaponSkinId = 30, .weaponLevel = 2, .skillId = 5};
    return actor;
}

}  // namespace

TEST_F(RoomInfoTest, CollectsWhatToLoadAndSkipsIncompleteActors) {
    SetMode({.score_type = EGameModeType_BattleRoyaleMulti, .player_num = 6, .campcnt = 3});
    AddTable(SkillInfos{.infos = {{.tblId = 5, .skill_actionid = 50}}});
    AddTable(WeaponSkin{.infos = {{.tblId = 30, .weaponDataId = 3, .muzzle_efx = "Flash", .bullet_model = 8}}});
    AddTable(WeaponInfos{.infos = {{.tblId = 3, .templateId = 11, .templateId3 = 13}}});
    AddTable(AIInfos{.infos = {{.tblId = 4, .btroot = 40}}});
    StartManagers();
    battle->localPlayerId = 100;
    ActorInfo unarmed = RoomActor(6, EActorType_Role, 2, 0);
    unarmed.equipData.Clear();
    battle->OnEnterFight(
        {.sceneId = 1,
         .sceneTblId = 1,
         .camp = 1,
         .actorInfoList =
             {RoomActor(9, 7, 1, 0), {.index = 8}, RoomActor(1, 1, 1, 100), unarmed, RoomActor(2, 1, 1, 101)},
         .matchTagFlag = 9});

    EXPECT_EQ(TakeErrors().size(), 2u);
    EXPECT_EQ(Info()._actorList.size(), 3u);
    EXPECT_EQ(Info()._skillActorIdList[50], (std::vector{0, 2})) << "should contain positions among the roles";
    EXPECT_EQ(Info()._skillActonIdDic[5][50], 3);
    EXPECT_EQ(Info()._bulletList[8], 30);
    EXPECT_EQ(Info()._weaponActionIdList, (std::vector{11, 13}));
    EXPECT_EQ(Info().AIBTRootList, std::vector{40});
    EXPECT_EQ(Info().friendPlayerIndex, 2u);
    EXPECT_EQ(Info().matchTagFlag, "对局性质1.0:温暖局");

    battle->OnEnterFight({.sceneId = 2, .sceneTblId = 1});
    EXPECT_TRUE(Info()._actorList.empty()) << "should not keep actors of a room that was never entered";
}

TEST_F(RoomInfoTest, InvalidFieldsOfMonsterLevelAreSkipped) {
    SetMode({.score_type = EGameModeType_PVE});
    PveInfoData level{.tblId = 2};
    level.monster_id_array.Make().strlist = {"4|x|6"};
    level.scene_entity_drop_config.Make().strlist = {"1|2", "70|1|71|1|72"};
    AddTable(PveInfo{.infos = {level}});
    AddTable(WeaponSkin{.infos = {{.tblId = 30, .weaponDataId = 3}}});
    StartManagers();
    battle->localPlayerId = 100;
    battle->OnEnterFight(
        {.sceneTblId = 1,
         .actorInfoList = {RoomActor(1, 1, 1, 100)},
         .weaponDataList = {{.weaponId = 7, .weaponSkinIds = {70, 71}}, {.weaponId = 8, .useCount = 1}},
         .pveCurId = 2});
    EXPECT_EQ(TakeErrors().size(), 2u);
    EXPECT_EQ(Info().CurrentLevelMonsterIdList, (std::vector{4, 6}));
    EXPECT_EQ(Info().CurrentLevelSceneItemIdList, (std::vector{70, 71}));
    EXPECT_EQ(Info().weaponItems, (std::map<int32_t, std::vector<int32_t>>{{3, {30}}, {7, {70, 71}}}));
    EXPECT_EQ(Info().weaponLevel[3].level, 2);
}

TEST_F(RoomInfoTest, PlayersReviveAtTimesOfRule) {
    GameRuleInfoData rule{.tblId = 1, .rule_emum_id = EGRT_Revive, .param2 = 8};
    rule.param6.Make().values = {30, 60};
    AddTable(GameRuleInfo{.infos = {rule}});
    GameModeInfosData mode{.score_type = 1};
    mode.game_rules.Make().values = {1};
    SetMode(mode);
    StartManagers();
    EXPECT_EQ(Info().ReviveTime(), 5);
    battle->OnEnterFight({.sceneTblId = 1, .roundBeginTime = 1'000'000});
    for (const auto& [passed, wait] : {std::pair(0, 30), {35'200, 24}, {60'000, 0}}) {
        TimeManager::SetServerTime(1'000'000 + passed);
        EXPECT_EQ(Info().ReviveTime(), wait);
    }
}

}  // namespace Quillory
