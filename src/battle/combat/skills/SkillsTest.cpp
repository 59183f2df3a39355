#include "actions/nodes/testing/NodeTest.h"
#include "battle/BattleHelpers.h"
#include "battle/UtilState.h"
#include "battle/combat/skills/HasPassiveSkillsNotify.h"
#include "battle/combat/skills/SkillComponent.h"
#include "battle/pve/PartsInfoComponent.h"

namespace Quillory {

using namespace PbProtocol;
using ::testing::ElementsAre;
using ::testing::IsEmpty;
using SkillsTest = NodeTest;

TEST_F(SkillsTest, CooldownDependsOnLevel) {
    constexpr int32_t kDash = 4, kWithoutCooldown = 5;
    SkillInfosData dash{.tblId = kDash};
    dash.cool_down.Make().values = {9, 8, 7};  // for the levels 1 to 3
    AddTable(SkillInfos{.infos = {dash, {.tblId = kWithoutCooldown}}});
    Begin();
    SkillComponent& skills = *AddActor(1).skillComponent();
    const auto cooldownOf = [&](int32_t skill, int32_t level) {
        skills.SetNewSkillId(skill, /*skillActionId=*/0, ESkillSlotType_Expendable);
        skills.SetNewSkillLevel(level, ESkillSlotType_Expendable);
        return skills.GetSkillRecoverTime(ESkillSlotType_Expendable);
    };
    EXPECT_EQ(cooldownOf(kDash, /*level=*/0), 9) << "should be the cooldown of the nearest level";
    EXPECT_EQ(cooldownOf(kDash, /*level=*/2), 8);
    EXPECT_EQ(cooldownOf(kDash, /*level=*/5), 7) << "should be the cooldown of the nearest level";
    EXPECT_EQ(cooldownOf(kWithoutCooldown, /*level=*/1), 0);
}

TEST_F(SkillsTest, OnlyChangesOfLocalPlayersUsesAreReported) {
    constexpr int32_t kSkill = 5;
    AddTable(SkillInfos{.infos = {{.tblId = kSkill}}});
    Begin();
    auto& reports = Watch(Quillory_ECS_UI_SkillUseCntChange);
    SkillComponent& skills = *AddActor(1).skillComponent();
    skills.SetNewSkillId(kSkill, /*skillActionId=*/0, ESkillSlotType_Expendable);

    AddActor(2, ActorKind::Remote).skillComponent()->SetUseCnt(1, ESkillSlotType_Weapon);
    Step();
    EXPECT_EQ(reports.size(), 0u) << "another player's change should not be reported";

    // `SetEnergyNum` also sets the number of uses.
    const ActorSkillData update{.skillId = kSkill, .curEnergyValue = 30};
    skills.SetEnergyNum(update);
    Step();
    skills.SetEnergyNum(update);
    Step();
    EXPECT_EQ(skills.GetEnergyNum(ESkillSlotType_Expendable), 30);
    EXPECT_EQ(reports.size(), 1u) << "the second update changes nothing";
}

/// A player who uses two skills at the same time.
class SkillResultTest : public NodeTest {
protected:
    static constexpr int32_t kPlayer = 1, kOtherPlayer = 2;
    static constexpr int32_t kWeaponSkill = 4, kExpendableSkill = 5, kUnknownSkill = 404;
    static constexpr int32_t kAccepted = 0, kRejected = -1;

    void SetUp() override {
        mWeaponAction = Define(R"({"class": "KeepRunningNode"})");
        mExpendableAction = Define(R"({"class": "KeepRunningNode"})");
        Begin();
        mPlayer = &AddActor(kPlayer);
        mPlayer->skillComponent()->SetNewSkillId(kWeaponSkill, mWeaponAction, ESkillSlotType_Weapon);
        mPlayer->skillComponent()->SetNewSkillId(kExpendableSkill, mExpendableAction, ESkillSlotType_Expendable);
        Start(*mPlayer, mWeaponAction);
        Start(*mPlayer, mExpendableAction);
        mResets = &Watch(Quillory_ECS_UI_ResetSkillBtnState);
    }

    /// Lets the server send the result of a skill that a player has used.
    void ReceiveResult(const C2BattleSkillRes& result) {
        Receive(MSGID_BATTLE2C_SKILL_RES, result);
        Step();
    }
    std::vector<int32_t> RunningSkills() const {
        std::vector<int32_t> skills(size_t(Running(*mPlayer, mWeaponAction)), kWeaponSkill);
        skills.insert(skills.end(), size_t(Running(*mPlayer, mExpendableAction)), kExpendableSkill);
        return skills;
    }
    /// Returns the slots whose buttons were reset.
    std::vector<int32_t> ResetSlots() const {
        std::vector<int32_t> slots;
        for (const EvtParam& reset : *mResets) slots.push_back(reset.iParam);
        return slots;
    }

private:
    GameEntity* mPlayer = nullptr;
    int32_t mWeaponAction = 0, mExpendableAction = 0;
    std::vector<EvtParam>* mResets = nullptr;
};

TEST_F(SkillResultTest, AcceptedSkillKeepsRunning) {
    ReceiveResult({.result = kAccepted, .skillTblId = kWeaponSkill, .actorIndex = kPlayer});
    EXPECT_THAT(RunningSkills(), ElementsAre(kWeaponSkill, kExpendableSkill));
    EXPECT_THAT(ResetSlots(), IsEmpty());
}

TEST_F(SkillResultTest, RejectionOfOtherPlayersSkillIsIgnored) {
    ReceiveResult({.result = kRejected, .skillTblId = kWeaponSkill, .actorIndex = kOtherPlayer});
    EXPECT_THAT(RunningSkills(), ElementsAre(kWeaponSkill, kExpendableSkill));
    EXPECT_THAT(ResetSlots(), IsEmpty());
}

TEST_F(SkillResultTest, RejectionOnlyStopsRejectedSkill) {
    ReceiveResult({.result = kRejected, .skillTblId = kExpendableSkill, .actorIndex = kPlayer});
    EXPECT_THAT(RunningSkills(), ElementsAre(kWeaponSkill));
    EXPECT_THAT(ResetSlots(), ElementsAre(ESkillSlotType_Expendable));
}

TEST_F(SkillResultTest, RejectionOfUnknownSkillStopsWeaponSkill) {
    ReceiveResult({.result = kRejected, .skillTblId = kUnknownSkill, .actorIndex = kPlayer});
    EXPECT_THAT(RunningSkills(), ElementsAre(kExpendableSkill));
    EXPECT_THAT(ResetSlots(), ElementsAre(ESkillSlotType_Weapon));
}

/// A battle in which the server offers skills to the player, who chooses one of them.
class SkillOfferTest : public NodeTest {
protected:
    static constexpr int32_t kLevelUp = EPVESkillChooseType_LevelUp, kLuckyWheel = EPVESkillChooseType_LuckyWheel;
    static constexpr int64_t kTimeStamp = 55;

    void SetUp() override {
        Begin();
        mPlayer = &AddActor(1);
        SharedWithScripts().isSceneInitOver = true;
    }

    void Offer(int32_t type, const RecordList<SkillData>& skills) {
        Receive(
            MSGID_BATTLE2C_CHOOSESKILL_NOTIFY,
            Battle2CChooseSkillNotify{.skills = skills, .chooseType = type, .actorIndex = 1, .timeStamp = kTimeStamp});
    }
    /// Lets the server confirm the player's choice.
    void Confirm(int32_t type) {
        Receive(MSGID_C2BATTLE_CHOOSEPASSIVESKILL_REQ,
                C2BattlePassiveSkillChooseReq{.timeStamp = kTimeStamp, .actorIndex = 1, .chooseType = type});
    }
    int32_t CountOpenOffers() const { return mPlayer->partsInfoComponent()->GetCurSelectPartsCount(); }

private:
    GameEntity* mPlayer = nullptr;
};

TEST_F(SkillOfferTest, OfferIsNotShownDuringOpening) {
    auto& shown = Watch(Quillory_ECS_UI_PartsOnGet);
    SharedWithScripts().isSceneInitOver = false;
    Offer(kLevelUp, {{.skillId = 8}});
    EXPECT_TRUE(shown.empty() && !battle->Pause());

    SharedWithScripts().isSceneInitOver = true;
    Offer(kLevelUp, {{.skillId = 8}});
    EXPECT_TRUE(shown.size() == 1 && battle->Pause());
    EXPECT_EQ(CountOpenOffers(), 1) << "the second offer should replace the first one";
}

TEST_F(SkillOfferTest, BattleIsPausedUntilChoiceIsConfirmed) {
    const auto& closed = Watch(Quillory_ECS_UI_PartsOnSelect);
    Offer(kLevelUp, {{.skillId = 8}});
    EXPECT_TRUE(battle->Pause());
    Confirm(kLuckyWheel);
    EXPECT_TRUE(battle->Pause() && closed.empty() && CountOpenOffers() == 1)
        << "only the right kind of confirmation should close the offer";
    Confirm(kLevelUp);
    EXPECT_EQ(CountOpenOffers(), 0);
    EXPECT_FALSE(battle->Pause());
}

TEST_F(SkillOfferTest, OfferWithoutSkillsIsReported) {
    Offer(kLevelUp, {});
    EXPECT_EQ(TakeErrors(), std::vector<std::string>{"PartsList = 0!"});
}

TEST_F(SkillOfferTest, AutoBattleChoosesFirstSkillWithoutPause) {
    auto& answers = Listen<C2BattlePassiveSkillChooseReq>(MSGID_C2BATTLE_CHOOSEPASSIVESKILL_REQ);
    SetAutoBattle(true);
    Offer(kLevelUp, {{.skillId = 8}, {.skillId = 9}});
    Offer(kLuckyWheel, {});
    Offer(kLuckyWheel, {{.skillId = 8}});
    ASSERT_EQ(answers.size(), 2u) << "an empty lucky wheel needs no answer";
    EXPECT_EQ(answers[0].choosePassiveSkillId, 8);
    EXPECT_EQ(answers[0].timeStamp, kTimeStamp);
    EXPECT_EQ(answers[1].chooseType, kLuckyWheel);
    EXPECT_FALSE(battle->Pause());
}

/// A battle in which the player picks up items. Each of them raises a skill, which the player may have to choose.
class PickedUpPartsTest : public NodeTest {
protected:
    static constexpr int32_t kItem = 3, kSkill = 8, kOtherSkill = 9, kPartner = 200;
    static constexpr int32_t kFirstLevel = 1, kLevelsPerItem = 2, kMaxLevel = 4;

    void SetUp() override {
        AddTable(PickUpItemInfos{.infos = {{.tblId = kItem, .sceneitem_Level = kLevelsPerItem}}});
        // `surviorSkillId` lists the skill's evolutions as "KIND|PARTNER|RESULT". Only the first one has a valid
        // partner. The results don't matter here.
        AddTable(PassiveSkillInfos{.infos = {{.tblId = kSkill,
                                              .initial_level = kFirstLevel,
                                              .surviorSkillId = "1|200|0,1|0|0,1|7",
                                              .skillMaxLevel = kMaxLevel}}});
        AddTable(PVE2GameConfig{.infos = {{.name = "pve_default_skill_item", .valueStr = "8,x"}}});
        Begin();
        mPlayer = &AddActor(1);
    }

    void ReceiveItems(const RecordList<PassiveSkillsData>& items) {
        auto message = ProtoFactory::Get<Battle2CHasPassiveSkillsNotify>();
        *message = {.hasPassiveSkills = items, .actorIndex = 1};
        HasPassiveSkillsNotify().MsgHandle(BattleService, std::move(message));
        parts = mPlayer->partsInfoComponent();
    }

    const PassiveSkillsData itemWithChosenSkill{.actorTblId = kItem, .choosePassiveSkillId = kSkill};
    PartsInfoComponent* parts = nullptr;

private:
    GameEntity* mPlayer = nullptr;
};

TEST_F(PickedUpPartsTest, ItemsRaiseSkillUpToMaximumLevel) {
    ReceiveItems({itemWithChosenSkill, {.timeStamp = 100, .passiveSkillIds = {kSkill}, .actorTblId = kItem}});
    EXPECT_EQ(parts->GetOwnedPartLevel(kSkill), kFirstLevel + kLevelsPerItem);
    parts->OnSelectPartsClient(kSkill);
    EXPECT_EQ(parts->GetOwnedPartLevel(kSkill), kMaxLevel);
    EXPECT_EQ(parts->GetOwnedPartsCount(), 2) << "a skill that can evolve is listed again at its maximum level";
}

TEST_F(PickedUpPartsTest, OldestOfferIsAnsweredFirst) {
    auto& events = Watch(Quillory_ECS_UI_PartsOnGet);
    const PassiveSkillsData withoutSkills{.timeStamp = 50, .actorTblId = kItem};
    ReceiveItems({{.timeStamp = 300, .passiveSkillIds = {kOtherSkill}, .actorTblId = kItem},
                  {.timeStamp = 100, .passiveSkillIds = {kOtherSkill, kSkill}, .actorTblId = kItem},
                  withoutSkills,
                  itemWithChosenSkill});
    EXPECT_EQ(events.size(), 1u) << "should be raised once for the whole message";
    parts->OnSelectPartsClient(kSkill);
    EXPECT_EQ(parts->GetCurSelectParts()->parts.at(0).timeStamp, 300) << "only the newer offer should be left";
}

TEST_F(PickedUpPartsTest, SkillAndItsPartnerAreListedAsPair) {
    ReceiveItems({itemWithChosenSkill});
    EXPECT_EQ(parts->EvoSkillDic,
              (std::map<int32_t, std::vector<int32_t>>{{kSkill, {kPartner}}, {kPartner, {kSkill}}}));
}

}  // namespace Quillory
