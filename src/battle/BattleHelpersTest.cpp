#include "battle/BattleHelpers.h"
#include "battle/SceneHelpers.h"
#include "battle/match/BattleData.h"

#include "battle/actors/state/ActorDataComponent.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/match/SelectAreaInfo.h"
#include "battle/testing/BattleTest.h"
#include "ecs/world/BattleCallbacks.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

using namespace PbProtocol;
using ::testing::ElementsAre;

class BattleHelpersTest : public BattleTest {};

TEST_F(BattleHelpersTest, DescribesRunningBattle) {
    EXPECT_EQ(GetCurrentSceneName(), "");
    EXPECT_FALSE(IsGameProcessing());

    // The test battle is a team match in the scene "Harbour". The local player belongs to camp 2.
    StartManagers();
    StartBattle();
    EXPECT_EQ(GetCurrentSceneName(), "Harbour");
    EXPECT_EQ(GameModelId(), EGameModeType_KillEvent);

    // The local player's camp paints with the first of the two inks, and the other camp with the second one.
    constexpr int32_t kOwnCamp = 2, kEnemyCamp = 1, kNoInk = -1, kFirstInk = 0, kSecondInk = 1;
    GameEntity& teammate = battle->world().CreateEntity();
    EXPECT_EQ(GetInkChannel(&teammate), kNoInk) << "an actor without a camp should have no ink";
    teammate.AddComponent<ActorDataComponent>()->Camp = kOwnCamp;
    EXPECT_EQ(GetInkChannel(&teammate), kFirstInk);
    EXPECT_EQ(GetInkChannelByCamp(kEnemyCamp), kSecondInk);

    SceneInfoComponent& scene = *GetSceneInfo();
    scene.SetSceneStatus(ESceneStatus_Battle);
    scene.SetSceneStatus(ESceneStatus_Create);
    EXPECT_TRUE(IsGameProcessing()) << "should ignore an earlier status";
    battle->SetPause(true);
    EXPECT_FALSE(IsGameProcessing());
}

TEST_F(BattleHelpersTest, RoomWithUnknownSceneOrModeIsRejected) {
    AddTable(SceneInfos{.infos = {{.tblId = 1, .game_mode_id = 9}}});
    StartManagers();
    battle->OnEnterFight({.sceneTblId = 4});
    battle->OnEnterFight({.sceneTblId = 1});
    EXPECT_THAT(TakeErrors(), ElementsAre("sceneInfo == null :4", "not find game mode id: 9"));
    EXPECT_FALSE(GetSceneInfo()->running);
}

TEST_F(BattleHelpersTest, BattleHasRulesOfItsMode) {
    AddTable(GameRuleInfo{.infos = {{.tblId = 5, .rule_emum_id = 2}, {.tblId = 6, .rule_emum_id = 3}}});
    AddTable(GameModeInfos{.infos = {{.tblId = 1, .game_rules = vecint{.values = {9, 6}}}}});
    StartManagers();
    StartBattle();
    EXPECT_THAT(TakeErrors(), ElementsAre("Can't Find RuleInfoData 9 in GameRuleInfo table"));
    EXPECT_EQ(GetSceneInfo()->RuleData(3)->tblId, 6);
    EXPECT_FALSE(GetSceneInfo()->IsContainRule(2));
    battle->DestoryAll();
    EXPECT_FALSE(GetSceneInfo()->IsContainRule(3));
}

TEST_F(BattleHelpersTest, LandingAreaIsReadFromMap) {
    const SelectAreaInfo harbour{.landActionId = 12};
    content.Bundle("maps.vessand").Add("MapInfos/Harbour_selectArea", "data", PrintRecord(harbour));
    StartManagers();
    EXPECT_EQ(GetSelectAreaInfo(), nullptr);
    StartBattle();
    ASSERT_NE(GetSelectAreaInfo(), nullptr);
    EXPECT_EQ(battleRoyaleLandActionId(), 12);
}

TEST_F(BattleHelpersTest, FindsRelatedPassiveSkill) {
    AddTable(PassiveSkillInfos{.infos = {{.tblId = 1, .surviorSkillId = "30|2"},
                                         {.tblId = 2, .surviorSkillId = "30|4"},
                                         {.tblId = 3, .surviorSkillId = "40"},
                                         {.tblId = 4, .surviorSkillId = "x|4"}}});
    StartManagers();
    EXPECT_EQ(GetPassiveReleatedId(30), 1) << "should return the first row whose text starts with this number";
    EXPECT_EQ(GetPassiveReleatedId(40), 0) << "should ignore a text without a second number";
    EXPECT_EQ(GetPassiveReleatedId(0), 0);
}

TEST_F(BattleHelpersTest, OffsetsAndDirectionsFollowTransform) {
    Transform& origin = SceneObject::Create("Origin").GetTransform();
    SceneObject::Create("Arm", &origin);
    Transform& hand = SceneObject::Create("Hand", &origin).GetTransform();
    // The origin faces east (+x), so its right side is the south (-z).
    origin.SetEulerAngles({0, 90, 0});
    EXPECT_EQ(GetRealOffset(&origin, {/*right*/ 1, /*up*/ 2, /*forward*/ 3}), Vector3(3, 2, -1));
    EXPECT_EQ(GetRealForward(&origin, /*angleAboutUp=*/90, /*angleAboutRight=*/0), Vector3(0, 0, -1));
    EXPECT_EQ(GetRealForward(&origin, /*angleAboutUp=*/0, /*angleAboutRight=*/90), Vector3(0, -1, 0));
    EXPECT_EQ(GetRealForward(nullptr, 0, 90), Vector3());

    EXPECT_EQ(FindNode(origin, [](const Transform& node) { return node.Object().Name() == "Hand"; }), &hand);
    EXPECT_EQ(LerpNumber(1, 0, 0.4f), 0.6f);
    EXPECT_EQ(LerpNumber(0, 1, 4), 1) << "should stop at 1, although the step is longer";
}

}  // namespace Quillory
