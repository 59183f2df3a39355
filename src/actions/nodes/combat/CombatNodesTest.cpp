#include "actions/nodes/testing/NodeTest.h"
#include "battle/GameValues.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/movement/VelocityComponent.h"
#include "battle/movement/input/InputStateComponent.h"

namespace Quillory {

using namespace PbProtocol;
using CombatNodesTest = NodeTest;

TEST_F(CombatNodesTest, NodesRestoreActorAtTheirEnd) {
    const auto lasting = [&](const std::string& name, const std::string& attribute) {
        return Define(R"({"class": ")" + name + R"(", "durationTime": 200, "attribute": {)" + attribute + "}}");
    };
    const std::string freeze =
        R"({"class": "Sequence", "children": [{"class": "DizzyNode"}, {"class": "KeepRunningNode", "durationTime": 200}]})";
    const ActorState frozen{{"moveable", "0"}, {"controllable", "0"}, {"weapon", "0"},
                            {"gravity", "0"},  {"thinks", "0"},       {"walks", "0"}};
    // The changes while the node runs, and those that remain after its end. Speeds are stored multiplied by 10,000: the
    // usual 5 m/s are 50,000.
    const std::tuple<int32_t, ActorKind, ActorState, ActorState> cases[] = {
        {lasting("DizzynessNode", ""),
         ActorKind::Local,
         {{"moveable", "0"}, {"controllable", "0"}, {"weapon", "0"}},
         {}},
        {lasting("PropertyNode", R"("value": 200)"), ActorKind::Remote, {{"skill velocity", "200 200 200"}}, {}},
        {lasting("PropertyNode", R"("mode": 1, "scale": 0.5)"), ActorKind::Remote, {{"speed", "25000"}}, {}},
        {lasting("PropertyNode", R"("mode": 1)"), ActorKind::Remote, {{"speed", "0"}}, {}},
        {lasting("PropertyNode", R"("mode": 1, "scale": 2)"),
         ActorKind::Remote,
         {{"speed", "100000"}},
         {{"speed", "100000"}}},
        {lasting("PushNode", R"("direction": [0, 0, 1], "force": 4, "skillActionType": 6, "loseCtrl": true)"),
         ActorKind::Bot,
         {{"add velocity", "0 0 4"}, {"moveable", "0"}},
         {}},
        {Define(freeze), ActorKind::Bot, frozen, frozen}};
    Begin();
    for (const auto& [action, who, changes, left] : cases) ExpectChanges(action, who, changes, left);
}

TEST_F(CombatNodesTest, OverlappingSlowsRestoreOldSpeed) {
    const auto slow = [&](const std::string& scale, const std::string& duration) {
        return Define(R"({"class": "PropertyNode", "durationTime": )" + duration +
                      R"(, "attribute": {"mode": 1, "scale": )" + scale + "}}");
    };
    const int32_t half = slow("0.5", "300"), longHalf = slow("0.5", "600"), none = slow("0", "300"),
                  longNone = slow("0", "600");
    Begin();
    ActorDataComponent& data = *AddActor(1, ActorKind::Remote).actorDataComponent();
    const auto speed = [&] { return data.GetNowProperty(PROPERTY_DATA_TYPE_SPEED); };
    data.ModifyLocalScale(PROPERTY_DATA_TYPE_SPEED, 0.8f, false);
    // The speed while both slows last, and after the shorter one has ended. Speeds are stored multiplied by 10,000: the
    // scale of 0.8 reduces the usual 50,000 to 40,000.
    for (const auto& [first, second, both, later] :
         {std::tuple{half, longHalf, 10'000, 20'000}, {none, longHalf, 0, 20'000}, {none, longNone, 0, 0}}) {
        for (const bool turned : {false, true}) {
            Start(*data.GetEntity(), turned ? second : first);
            Start(*data.GetEntity(), turned ? first : second);
            EXPECT_EQ(speed(), both);
            Step(6);
            EXPECT_EQ(speed(), later);
            Step(6);
            EXPECT_EQ(speed(), 40'000);
        }
    }
}

TEST_F(CombatNodesTest, FreezeStopsOtherActionsAndRecoverUndoesIt) {
    // Starts action 7 if it is ended by a forced stop (`breakTriggerType` 2), but not if it ends on its own.
    const int32_t other = Define(
        R"({"class": "TriggerActionOnEndNode", "attribute": {"actionID": 7, "bOnlyBreak": true, "breakTriggerType": 2}})");
    DefineAs(7, R"({"class": "KeepRunningNode"})");
    const int32_t freeze = Define(R"({"class": "Sequence", "children": [{"class": "DizzyNode"},
        {"class": "KeepRunningNode", "durationTime": 100}, {"class": "RecoverNode"}]})");
    Begin();
    GameEntity& player = AddActor(1);
    const ActorState before = Observe(player);
    Start(player, other);
    Start(player, freeze);
    EXPECT_EQ(Running(player, other), 0);
    EXPECT_EQ(Running(player, freeze), 1);
    Step(3);
    EXPECT_EQ(Running(player, 7), 1) << "the other action should end by a forced stop";
    EXPECT_EQ(Changes(before, Observe(player)), ActorState{});
}

TEST_F(CombatNodesTest, OnlyPushOfLocalPlayerLeavesMovementHint) {
    const int32_t push = Define(
        R"({"class": "PushNode", "attribute": {"direction": [0.123, 0.456, 0], "force": 10, "skillActionType": 13}})");
    Begin();
    GameEntity &player = AddActor(1), &remote = AddActor(2, ActorKind::Remote);
    Start(remote, push);
    // The direction is rounded to hundredths and multiplied by the force.
    EXPECT_TRUE(remote.velocityComponent()->Add_velocity() == Vector3(1.2f, 4.6f, 0));
    EXPECT_EQ(BattleValues().kLuaTmpVector24.x, 0);
    remote.actionV2Component()->RemoveAllAction(EInterruptType_Force);
    EXPECT_TRUE(remote.velocityComponent()->Add_velocity() == Vector3::Zero());

    Start(player, push);
    EXPECT_TRUE(player.inputStateComponent()->PendingAddVel == Vector3(1.2f, 5.6f, 0))
        << "a simulated upward push should be 1 m/s faster";
    // The hint contains the type of the node and the force.
    EXPECT_TRUE(BattleValues().kLuaTmpVector24 == Vector2(EActionNodeType_PushNode, 10));
}

TEST_F(CombatNodesTest, BlastHitsEachEnemyOnceAndEndsAtLivingOne) {
    const int32_t blast = Define(R"({"class": "BlowUpNode", "attribute": {"radius": 3, "isBreak": true}})");
    Begin();
    auto& sent = Listen<C2BDamageInfoReq>(MSGID_C2BATTLE_DAMAGEINFO_REQ);
    GameEntity& player = AddActor(1);
    // Camp 0 means no camp. An actor without a camp counts as its own enemy, but must not hit itself.
    player.actorDataComponent()->Camp = 0;
    AddActor(2, ActorKind::Remote, {2, 0, 0}).stateComponent()->AddState(State::Dead);
    AddActor(3, ActorKind::Remote, {9, 0, 0});
    Start(player, blast);
    Step(3);
    EXPECT_EQ(Running(player, blast), 1);
    AddActor(4, ActorKind::Remote, {0, 0, 2});
    Step(2);
    EXPECT_EQ(Running(player, blast), 0);
    std::vector<int32_t> hit;
    for (const auto& request : sent) {
        for (const auto& record : request.damageList) hit.push_back(record.desIndex);
    }
    EXPECT_EQ(hit, (std::vector{2, 4}));
}

}  // namespace Quillory
