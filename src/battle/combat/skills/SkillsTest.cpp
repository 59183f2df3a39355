#include "actions/nodes/testing/NodeTest.h"
#include "battle/BattleHelpers.h"
#include "battle/UtilState.h"
#include "battle/combat/skills/HasPassiveSkillsNotify.h"
#include "battle/combat/skills/SkillComponent.h"
#include "battle/pve/PartsInfoComponent.h"

namespace Quillory {

using namespace PbProtocol;
using SkillsTest = NodeTest;

TEST_F(SkillsTest, CooldownDependsOnLevelAndOnlyPlayersChangesAreReported) {
    SkillInfosData dash{.tblId = 4};
    dash.cool_down.Make().values = {9, 8, 7};
    AddTable(SkillInfos{.infos = {dash, {.tblId = 5}}});
    Begin();
    auto& uses = Watch(Quillory_ECS_UI_SkillUseCntChange);
    SkillComponent& skills = *AddActor(1).skillComponent();
    for (const auto& [id, level, time] : {std::tuple{4, 0, 9}, {4, 2, 8}, {4, 5, 7}, {5, 1, 0}}) {
        skills.SetNewSkillId(id, 0, ESkillSlotType_Expendable);
        skills.SetNewSkillLevel(level, ESkillSlotType_Expendable);
        EXPECT_EQ(skills.GetSkillRecoverTime(ESkillSlotType_Expendable), time);
    }
    AddActor(2, ActorKind::Remote).skillComponent()->SetUseCnt(1, ESkillSlotType_Weapon);
    for (int step = 0; step < 2; ++step) {
        skills.SetEnergyNum(ActorSkillData{.skillId = 5, .curEnergyValue = 30});
        Step();
    }
    EXPECT_EQ(skills.GetEnergyNum(ESkillSlotType_Expendable), 30);
    EXPECT_EQ(uses.size(), 1u);
}

TEST_F(SkillsTest, RejectionStopsSkillOnce) {
    const int32_t first = Define(R"({"class": "KeepRunningNode"})"), second = Define(R"({"class": "KeepRunningNode"})");
    Begin();
    auto& resets = Watch(Quillory_ECS_UI_ResetSkillBtnState);
    GameEntity& player = AddActor(1);
    player.skillComponent()->SetNewSkillId(4, first, ESkillSlotType_Weapon);
    player.skillComponent()->SetNewSkillId(5, second, ESkillSlotType_Expendable);
    for (const auto& [result, skill, actor, firstRuns, secondRuns] : {
             std::tuple{0, 4, 1, 1, 1},  // accepted
             {-1, 4, 2, 1, 1},           // another player's skill
             {-1, 5, 1, 1, 0},           // rejected
             {-1, 404, 1, 0, 1},         // An unknown skill stops the weapon's skill.
         }) {
        Start(player, first);
        Start(player, second);
        Receive(MSGID_BATTLE2C_SKILL_RES, C2BattleSkillRes{.result = result, .skillTblId = skill, .actorIndex = actor});
        Step();
        EXPECT_EQ(Running(player, first), firstRuns) << skill;
        EXPECT_EQ(Running(player, second), secondRuns) << skill;
    }
    EXPECT_TRUE(resets.size() == 2 && resets[0].iParam == 2 && resets[1].iParam == 1);
}

TEST_F(SkillsTest, SkillOfferPausesBattleUntilChoiceIsConfirmed) {
    Begin();
    auto& answers = Listen<C2BattlePassiveSkillChooseReq>(MSGID_C2BATTLE_CHOOSEPASSIVESKILL_REQ);
    auto& events = Watch(Quillory_ECS_UI_PartsOnGet);
    GameEntity& player = AddActor(1);
    const auto offer = [&](int32_t type, RecordList<SkillData> skills) {
        Receive(MSGID_BATTLE2C_CHOOSESKILL_NOTIFY,
                Battle2CChooseSkillNotify{
                    .skills = std::move(skills), .chooseType = type, .actorIndex = 1, .timeStamp = 55});
    };
    const auto confirm = [&](int32_t type) {
        Receive(MSGID_C2BATTLE_CHOOSEPASSIVESKILL_REQ,
                C2BattlePassiveSkillChooseReq{.timeStamp = 55, .actorIndex = 1, .chooseType = type});
        return player.partsInfoComponent()->GetCurSelectPartsCount();
    };
    offer(1, {{.skillId = 8}});
    EXPECT_TRUE(events.empty() && !battle->Pause()) << "not shown during the opening";
    SharedWithScripts().isSceneInitOver = true;
    offer(1, {{.skillId = 8}});
    EXPECT_TRUE(events.size() == 1 && battle->Pause());
    EXPECT_EQ(confirm(2), 1);
    EXPECT_EQ(confirm(1), 0);
    EXPECT_FALSE(battle->Pause());
    offer(1, {});
    EXPECT_EQ(TakeErrors(), std::vector<std::string>{"PartsList = 0!"});

    SetAutoBattle(true);
    offer(1, {{.skillId = 8}, {.skillId = 9}});
    offer(2, {});
    offer(2, {{.skillId = 8}});
    ASSERT_EQ(answers.size(), 2u);
    EXPECT_TRUE(answers[0].choosePassiveSkillId == 8 && answers[0].timeStamp == 55 && answers[1].chooseType == 2);
    EXPECT_FALSE(battle->Pause());
}

TEST_F(SkillsTest, PickedUpPartsAreAddedOrQueuedByTimeStamp) {
    AddTable(PickUpItemInfos{.infos = {{.tblId = 3, .sceneitem_Level = 2}}});
    // The evolutions in `surviorSkillId` have the form "kind|partner|result". Only the first one is valid.
    AddTable(PassiveSkillInfos{
        .infos = {{.tblId = 8, .initial_level = 1, .surviorSkillId = "1|200|0,1|0|0,1|7", .skillMaxLevel = 4}}});
    AddTable(PVE2GameConfig{.infos = {{.name = "pve_default_skill_item", .valueStr = "8,x"}}});
    Begin();
    auto& events = Watch(Quillory_ECS_UI_PartsOnGet);
    GameEntity& player = AddActor(1);
    auto message = ProtoFactory::Get<Battle2CHasPassiveSkillsNotify>();
    *message = {.hasPassiveSkills = {{.timeStamp = 300, .passiveSkillIds = {9}, .actorTblId = 3},
                                     {.timeStamp = 100, .passiveSkillIds = {9, 8}, .actorTblId = 3},
                                     {.timeStamp = 50, .actorTblId = 3},
                                     {.actorTblId = 3, .choosePassiveSkillId = 8}},
                .actorIndex = 1};
    HasPassiveSkillsNotify().MsgHandle(BattleService, std::move(message));
    PartsInfoComponent& parts = *player.partsInfoComponent();
    EXPECT_EQ(events.size(), 1u);
    EXPECT_EQ(parts.GetOwnedPartLevel(8), 3);
    parts.OnSelectPartsClient(8);
    EXPECT_TRUE(parts.GetOwnedPartLevel(8) == 4 && parts.GetOwnedPartsCount() == 2);
    EXPECT_EQ(parts.GetCurSelectParts()->parts.at(0).timeStamp, 300);
    EXPECT_EQ(parts.EvoSkillDic, (std::map<int32_t, std::vector<int32_t>>{{8, {200}}, {200, {8}}}));
}

}  // namespace Quillory
