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
    // Skill 4 has cooldowns for the levels 1 to 3. Other levels use the nearest one. Skill 5 has none.
    const struct {
        int32_t skill, level, cooldown;
    } cases[] = {{4, 0, 9}, {4, 2, 8}, {4, 5, 7}, {5, 1, 0}};
    for (const auto& testCase : cases) {
        skills.SetNewSkillId(testCase.skill, /*skillActionId=*/0, ESkillSlotType_Expendable);
        skills.SetNewSkillLevel(testCase.level, ESkillSlotType_Expendable);
        EXPECT_EQ(skills.GetSkillRecoverTime(ESkillSlotType_Expendable), testCase.cooldown);
    }

    // `SetEnergyNum` also sets the number of uses of skill 5, which the player now has. Only this first change is
    // reported, but neither the repetition nor another player's change.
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
    constexpr int32_t kFirstSkill = 4, kSecondSkill = 5, kUnknownSkill = 404;
    player.skillComponent()->SetNewSkillId(kFirstSkill, first, ESkillSlotType_Weapon);
    player.skillComponent()->SetNewSkillId(kSecondSkill, second, ESkillSlotType_Expendable);
    constexpr int32_t kAccepted = 0, kRejected = -1, kPlayer = 1, kOther = 2;
    for (const auto& [result, skill, actor, firstRuns, secondRuns] : {
             std::tuple{kAccepted, kFirstSkill, kPlayer, true, true},
             {kRejected, kFirstSkill, kOther, true, true},
             {kRejected, kSecondSkill, kPlayer, true, false},
             {kRejected, kUnknownSkill, kPlayer, false, true},  // An unknown skill counts as that of the weapon.
         }) {
        Start(player, first);
        Start(player, second);
        Receive(MSGID_BATTLE2C_SKILL_RES, C2BattleSkillRes{.result = result, .skillTblId = skill, .actorIndex = actor});
        Step();
        EXPECT_EQ(Running(player, first), firstRuns) << skill;
        EXPECT_EQ(Running(player, second), secondRuns) << skill;
    }
    // The buttons of the stopped skills are reset. The events contain the slot.
    ASSERT_EQ(resets.size(), 2u);
    EXPECT_EQ(resets[0].iParam, ESkillSlotType_Expendable);
    EXPECT_EQ(resets[1].iParam, ESkillSlotType_Weapon);
}

TEST_F(SkillsTest, SkillOfferPausesBattleUntilChoiceIsConfirmed) {
    constexpr int32_t kLevelUp = EPVESkillChooseType_LevelUp, kLuckyWheel = EPVESkillChooseType_LuckyWheel;
    Begin();
    auto& answers = Listen<C2BattlePassiveSkillChooseReq>(MSGID_C2BATTLE_CHOOSEPASSIVESKILL_REQ);
    auto& events = Watch(Quillory_ECS_UI_PartsOnGet);
    GameEntity& player = AddActor(1);
    const auto offer = [&](int32_t type, RecordList<SkillData> skills) {
        Receive(MSGID_BATTLE2C_CHOOSESKILL_NOTIFY,
                Battle2CChooseSkillNotify{
                    .skills = std::move(skills), .chooseType = type, .actorIndex = 1, .timeStamp = 55});
    };
    /// Lets the server confirm the player's choice. Returns the number of offers that are still open.
    const auto confirm = [&](int32_t type) {
        Receive(MSGID_C2BATTLE_CHOOSEPASSIVESKILL_REQ,
                C2BattlePassiveSkillChooseReq{.timeStamp = 55, .actorIndex = 1, .chooseType = type});
        return player.partsInfoComponent()->GetCurSelectPartsCount();
    };

    offer(kLevelUp, {{.skillId = 8}});
    EXPECT_TRUE(events.empty() && !battle->Pause()) << "not shown during the opening";
    SharedWithScripts().isSceneInitOver = true;
    // This offer replaces the first one.
    offer(kLevelUp, {{.skillId = 8}});
    EXPECT_TRUE(events.size() == 1 && battle->Pause());
    EXPECT_EQ(confirm(kLuckyWheel), 1) << "only the right kind of confirmation should close the offer";
    EXPECT_EQ(confirm(kLevelUp), 0);
    EXPECT_FALSE(battle->Pause());
    offer(kLevelUp, {});
    EXPECT_EQ(TakeErrors(), std::vector<std::string>{"PartsList = 0!"});

    // In auto battle, the client answers immediately, and chooses the first skill. An empty lucky wheel needs no
    // answer.
    SetAutoBattle(true);
    offer(kLevelUp, {{.skillId = 8}, {.skillId = 9}});
    offer(kLuckyWheel, {});
    offer(kLuckyWheel, {{.skillId = 8}});
    ASSERT_EQ(answers.size(), 2u);
    EXPECT_EQ(answers[0].choosePassiveSkillId, 8);
    EXPECT_EQ(answers[0].timeStamp, 55);
    EXPECT_EQ(answers[1].chooseType, kLuckyWheel);
    EXPECT_FALSE(battle->Pause());
}

TEST_F(SkillsTest, PickedUpPartsAreAddedOrQueuedByTimeStamp) {
    // Picking up this item raises a skill by two levels.
    constexpr int32_t kItem = 3, kSkill = 8, kOtherSkill = 9, kPartner = 200;
    AddTable(PickUpItemInfos{.infos = {{.tblId = kItem, .sceneitem_Level = 2}}});
    // `surviorSkillId` lists the skill's evolutions as "KIND|PARTNER|RESULT". Only the first one has a valid partner.
    // The results don't matter here.
    AddTable(PassiveSkillInfos{
        .infos = {{.tblId = kSkill, .initial_level = 1, .surviorSkillId = "1|200|0,1|0|0,1|7", .skillMaxLevel = 4}}});
    AddTable(PVE2GameConfig{.infos = {{.name = "pve_default_skill_item", .valueStr = "8,x"}}});
    Begin();
    auto& events = Watch(Quillory_ECS_UI_PartsOnGet);
    GameEntity& player = AddActor(1);
    auto message = ProtoFactory::Get<Battle2CHasPassiveSkillsNotify>();
    // Two items that offer skills, one that offers none, and one for which the player has already chosen a skill.
    *message = {.hasPassiveSkills = {{.timeStamp = 300, .passiveSkillIds = {kOtherSkill}, .actorTblId = kItem},
                                     {.timeStamp = 100, .passiveSkillIds = {kOtherSkill, kSkill}, .actorTblId = kItem},
                                     {.timeStamp = 50, .actorTblId = kItem},
                                     {.actorTblId = kItem, .choosePassiveSkillId = kSkill}},
                .actorIndex = 1};
    HasPassiveSkillsNotify().MsgHandle(BattleService, std::move(message));
    PartsInfoComponent& parts = *player.partsInfoComponent();
    EXPECT_EQ(events.size(), 1u) << "should be raised once for the whole message";
    EXPECT_EQ(parts.GetOwnedPartLevel(kSkill), 1 + 2);

    // The player answers the oldest offer.
    parts.OnSelectPartsClient(kSkill);
    EXPECT_EQ(parts.GetOwnedPartLevel(kSkill), 4) << "should not exceed the maximum level";
    EXPECT_EQ(parts.GetOwnedPartsCount(), 2) << "a skill that can evolve is listed twice";
    EXPECT_EQ(parts.GetCurSelectParts()->parts.at(0).timeStamp, 300);
    EXPECT_EQ(parts.EvoSkillDic, (std::map<int32_t, std::vector<int32_t>>{{kSkill, {kPartner}}, {kPartner, {kSkill}}}));
}

}  // namespace Quillory
