#include "actions/nodes/testing/NodeTest.h"
#include "battle/GameValues.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/movement/VelocityComponent.h"
#include "battle/movement/input/InputStateComponent.h"

namespace Quillory {

using namespace PbProtocol;
using CombatNodesTest = NodeTest;

/// Attributes that make a `PropertyNode` multiply the actor's speed by `scale`.
const std::string kScalesSpeed = R"("mode": 1)";

TEST_F(CombatNodesTest, NodesRestoreActorAtTheirEnd) {
    const auto lasting = [&](const std::string& name, const std::string& attribute) {
        return Define(R"({"class": ")" + name + R"(", "durationTime": 200, "attribute": {)" + attribute + "}}");
    };
    const std::string freeze =
        R"({"class": "Sequence", "children": [{"class": "DizzyNode"}, {"class": "KeepRunningNode", "durationTime": 200}]})";
    const ActorState frozen{{"moveable", "0"}, {"controllable", "0"}, {"weapon", "0"},
                            {"gravity", "0"},  {"thinks", "0"},       {"walks", "0"}};
    // The changes while the node runs, and those that remain after its end. By default, a `PropertyNode` adds `value`
    // to the skill velocity. The actors' usual speed is 5 m/s.
    const std::tuple<int32_t, ActorKind, ActorState, ActorState> cases[] = {
        {lasting("DizzynessNode", ""),
         ActorKind::Local,
         {{"moveable", "0"}, {"controllable", "0"}, {"weapon", "0"}},
         {}},
        {lasting("PropertyNode", R"("value": 200)"), ActorKind::Remote, {{"skill velocity", "200 200 200"}}, {}},
        {lasting("PropertyNode", kScalesSpeed + R"(, "scale": 0.5)"), ActorKind::Remote, {{"speed", "2.5"}}, {}},
        {lasting("PropertyNode", kScalesSpeed + R"(, "scale": 0)"), ActorKind::Remote, {{"speed", "0"}}, {}},
        // At its end, the node intentionally doesn't reduce a speed that is above the actor's maximum, here 8 m/s.
        {lasting("PropertyNode", kScalesSpeed + R"(, "scale": 2)"),
         ActorKind::Remote,
         {{"speed", "10"}},
         {{"speed", "10"}}},
        {lasting("PushNode", Format(R"("direction": [0, 0, 1], "force": 4, "loseCtrl": true, "skillActionType": {0})",
                                    ESAT_FlyDirection)),
         ActorKind::Bot,
         {{"add velocity", "0 0 4"}, {"moveable", "0"}},
         {}},
        {Define(freeze), ActorKind::Bot, frozen, frozen}};
    Begin();
    for (const auto& [action, who, changes, left] : cases) ExpectChangesUntilEnd(action, who, changes, left);
}

TEST_F(CombatNodesTest, OverlappingSlowsRestoreOldSpeed) {
    const auto slow = [&](const std::string& scale, const std::string& duration) {
        return Define(R"({"class": "PropertyNode", "durationTime": )" + duration + R"(, "attribute": {)" +
                      kScalesSpeed + R"(, "scale": )" + scale + "}}");
    };
    const int32_t briefHalf = slow("0.5", "300"), longHalf = slow("0.5", "600");
    const int32_t briefStop = slow("0", "300"), longStop = slow("0", "600");
    Begin();
    GameEntity& actor = AddActor(1, ActorKind::Remote);
    ActorDataComponent& data = *actor.actorDataComponent();
    const auto speed = [&] { return data.GetNowFloat(PROPERTY_DATA_TYPE_SPEED); };
    // Something else has already reduced the usual 5 m/s.
    constexpr float kOldSpeed = 4;
    data.ModifyLocalScale(PROPERTY_DATA_TYPE_SPEED, kOldSpeed / 5, /*remove=*/false);

    const struct {
        int32_t brief, lasting;
        float speedDuringBoth, speedAfterBrief;
    } cases[] = {{briefHalf, longHalf, kOldSpeed / 4, kOldSpeed / 2},
                 {briefStop, longHalf, 0, kOldSpeed / 2},
                 {briefStop, longStop, 0, 0}};
    // The brief action ends after 0.3 s, and the other one after 0.6 s.
    for (const auto& [brief, lasting, speedDuringBoth, speedAfterBrief] : cases) {
        for (const auto& [first, second] : {std::pair{brief, lasting}, {lasting, brief}}) {
            Start(actor, first);
            Start(actor, second);
            EXPECT_EQ(speed(), speedDuringBoth);
            StepFor(0.4f);
            EXPECT_EQ(speed(), speedAfterBrief);
            StepFor(0.4f);
            EXPECT_EQ(speed(), kOldSpeed);
        }
    }
}

TEST_F(CombatNodesTest, FreezeStopsOtherActionsAndRecoverUndoesIt) {
    // Starts the action `followUp` if it is ended by a forced stop (`breakTriggerType` 2), but not if it ends on its
    // own.
    const int32_t followUp = Define(R"({"class": "KeepRunningNode"})");
    const int32_t other = Define(R"({"class": "TriggerActionOnEndNode", "attribute": {"bOnlyBreak": true,
        "breakTriggerType": 2, "actionID": )" +
                                 std::to_string(followUp) + "}}");
    const int32_t freeze = Define(R"({"class": "Sequence", "children": [{"class": "DizzyNode"},
        {"class": "KeepRunningNode", "durationTime": 100}, {"class": "RecoverNode"}]})");
    Begin();
    GameEntity& player = AddActor(1);
    const ActorState before = Observe(player);
    Start(player, other);
    Start(player, freeze);
    EXPECT_EQ(Running(player, other), 0);
    EXPECT_EQ(Running(player, freeze), 1);
    StepFor(0.2f);
    EXPECT_EQ(Running(player, followUp), 1) << "the other action should end by a forced stop";
    EXPECT_EQ(Changes(before, Observe(player)), ActorState{}) << "the player should be able to act again";
}

TEST_F(CombatNodesTest, OnlyPushOfLocalPlayerLeavesMovementHint) {
    // Any type of push leaves a hint, except a jump, which is the default.
    const int32_t push = Define(Format(R"({{"class": "PushNode", "attribute": {{"direction": [0.123, 0.456, 0],
        "force": 10, "skillActionType": {0}}}}})",
                                       ESAT_ForceMove));
    Begin();
    GameEntity &player = AddActor(1), &remote = AddActor(2, ActorKind::Remote);
    // A hint consists of the type of the node and its force. The next `TriggerNode` sends it to the server.
    const Vector2& hint = BattleValues().kLuaTmpVector24;
    // The direction is rounded to hundredths and multiplied by the force.
    const Vector3 speed{1.2f, 4.6f, 0};

    Start(remote, push);
    EXPECT_TRUE(remote.velocityComponent()->Add_velocity() == speed);
    EXPECT_TRUE(hint == Vector2());
    remote.actionV2Component()->RemoveAllAction(EInterruptType_Force);
    EXPECT_TRUE(remote.velocityComponent()->Add_velocity() == Vector3::Zero());

    Start(player, push);
    EXPECT_TRUE(player.inputStateComponent()->PendingAddVel == speed + Vector3::Up())
        << "a simulated upward push should be 1 m/s faster";
    EXPECT_TRUE(hint == Vector2(EActionNodeType_PushNode, 10));
}

TEST_F(CombatNodesTest, BlastHitsEachEnemyOnceAndEndsAtLivingOne) {
    const int32_t blast = Define(R"({"class": "BlowUpNode", "attribute": {"radius": 3, "isBreak": true}})");
    Begin();
    auto& sent = Listen<C2BDamageInfoReq>(MSGID_C2BATTLE_DAMAGEINFO_REQ);
    GameEntity& player = AddActor(1);
    // Camp 0 means no camp. An actor without a camp counts as its own enemy, but must not hit itself.
    player.actorDataComponent()->Camp = 0;
    constexpr int32_t kDead = 2, kTooFar = 3, kAlive = 4;
    AddActor(kDead, ActorKind::Remote, {2, 0, 0}).stateComponent()->AddState(State::Dead);
    AddActor(kTooFar, ActorKind::Remote, {9, 0, 0});
    Start(player, blast);
    Step(3);
    EXPECT_EQ(Running(player, blast), 1) << "a dead enemy should not end the action";
    AddActor(kAlive, ActorKind::Remote, {0, 0, 2});
    Step(2);
    EXPECT_EQ(Running(player, blast), 0);
    std::vector<int32_t> hit;
    for (const auto& request : sent) {
        for (const auto& record : request.damageList) hit.push_back(record.desIndex);
    }
    EXPECT_EQ(hit, (std::vector{kDead, kAlive}));
}

}  // namespace Quillory
