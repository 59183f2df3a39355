#include "actions/nodes/testing/NodeTest.h"
#include "battle/GameValues.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/movement/LocalControlComponent.h"
#include "battle/movement/VelocityComponent.h"
#include "battle/movement/input/InputStateComponent.h"

namespace Quillory {

using namespace PbProtocol;
class CombatNodesTest : public NodeTest {
protected:
    /// Defines an action that consists of one node.
    int32_t DefineNode(const std::string& node, const std::string& attribute, int milliseconds) {
        return Define(
            Format(R"({{"class": "{0}", "durationTime": {1}, "attribute": {{{2}}}}})", node, milliseconds, attribute));
    }

    /// Defines an action that multiplies the actor's speed by `scale`.
    int32_t DefineSpeedScale(float scale, int milliseconds) {
        return DefineNode("PropertyNode", Format(R"("mode": 1, "scale": {0})", scale), milliseconds);
    }

    /// Freezes an actor for 0.1 s.
    const std::string kFreeze = R"({"class": "Sequence", "children": [{"class": "DizzyNode"},
        {"class": "KeepRunningNode", "durationTime": 100}, {"class": "RecoverNode"}]})";

    int32_t DefinePush() {
        // Any type of push leaves a movement hint, except a jump, which is the default.
        return Define(Format(R"({{"class": "PushNode", "attribute": {{"direction": [0.123, 0.456, 0],
            "force": 10, "skillActionType": {0}}}}})",
                             ESAT_ForceMove));
    }
    /// Speed of this push. Its direction is rounded to hundredths and multiplied by its force.
    static constexpr Vector3 kPushSpeed{1.2f, 4.6f, 0};

    /// The actors' usual speed is 5 m/s.
    static float SpeedOf(const GameEntity& actor) {
        return actor.actorDataComponent()->GetNowFloat(PROPERTY_DATA_TYPE_SPEED);
    }

    /// Starts an action of 0.3 s and one of 0.6 s, and expects these speeds until both have ended.
    void ExpectSpeeds(GameEntity& actor, const std::pair<int32_t, int32_t>& actions, float whileBothRun,
                      float whileLongerOneRuns, float afterwards) {
        Start(actor, actions.first);
        Start(actor, actions.second);
        EXPECT_EQ(SpeedOf(actor), whileBothRun);
        StepFor(0.4f);
        EXPECT_EQ(SpeedOf(actor), whileLongerOneRuns);
        StepFor(0.4f);
        EXPECT_EQ(SpeedOf(actor), afterwards);
    }
};

TEST_F(CombatNodesTest, StunnedPlayerCanActAgainAtItsEnd) {
    const int32_t stun = DefineNode("DizzynessNode", "", 200);
    Begin();
    ExpectChangesUntilEnd(stun, ActorKind::Local, {{"moveable", "0"}, {"controllable", "0"}, {"weapon", "0"}});
}

TEST_F(CombatNodesTest, OverlappingStunsLastUntilLongerOneEnds) {
    const int32_t brief = DefineNode("DizzynessNode", "", 300), lasting = DefineNode("DizzynessNode", "", 600);
    Begin();
    GameEntity& player = AddActor(1, ActorKind::Local);
    const LocalControlComponent& control = *player.localControlComponent();
    // It makes no difference which one starts first.
    for (const auto& [first, second] : {std::pair{brief, lasting}, {lasting, brief}}) {
        Start(player, first);
        Start(player, second);
        StepFor(0.4f);
        EXPECT_FALSE(control.Controllable);
        StepFor(0.4f);
        EXPECT_TRUE(control.Controllable);
    }
}

TEST_F(CombatNodesTest, PropertyIsRestoredAtEndOfNode) {
    const int32_t addSpeed = DefineNode("PropertyNode", R"("value": 200)", 200);
    const int32_t halveSpeed = DefineSpeedScale(0.5f, 200);
    const int32_t stop = DefineSpeedScale(0, 200);
    Begin();
    ExpectChangesUntilEnd(addSpeed, ActorKind::Remote, {{"skill velocity", "200 200 200"}});
    ExpectChangesUntilEnd(halveSpeed, ActorKind::Remote, {{"speed", "2.5"}});
    ExpectChangesUntilEnd(stop, ActorKind::Remote, {{"speed", "0"}});
}

TEST_F(CombatNodesTest, SpeedAboveMaximumIsIntentionallyKept) {
    const int32_t doubleSpeed = DefineSpeedScale(2, 200);
    Begin();
    // The actor's maximum is 8 m/s.
    const ActorState tooFast{{"speed", "10"}};
    ExpectChangesUntilEnd(doubleSpeed, ActorKind::Remote, tooFast, /*lasting=*/tooFast);
}

TEST_F(CombatNodesTest, PushedBotCannotMoveUntilPushEnds) {
    const int32_t push = DefineNode(
        "PushNode",
        Format(R"("direction": [0, 0, 1], "force": 4, "loseCtrl": true, "skillActionType": {0})", ESAT_FlyDirection),
        200);
    Begin();
    ExpectChangesUntilEnd(push, ActorKind::Bot, {{"add velocity", "0 0 4"}, {"moveable", "0"}});
}

TEST_F(CombatNodesTest, StunnedPlayerStaysInPlaceWhenOtherNodesEnd) {
    const int32_t stun = DefineNode("DizzynessNode", "", 500);
    // All these nodes let the player move again when they end.
    const int32_t others[] = {DefineNode("PushNode", R"("direction": [0, 0, 1], "force": 4, "loseCtrl": true)", 200),
                              DefineNode("ForcedMoveNode", Format(R"("forceType": {0})", ForbiddenMove), 200),
                              DefineNode("LocalControllerNode", R"("bMoveable": false)", 200)};
    Begin();
    GameEntity& player = AddActor(1, ActorKind::Local);
    const LocalControlComponent& control = *player.localControlComponent();
    for (const int32_t other : others) {
        SCOPED_TRACE(other);
        Start(player, other);
        Start(player, stun);
        StepFor(0.35f);
        EXPECT_EQ(Running(player, other), 0);
        EXPECT_FALSE(control.MayMove());
        StepFor(0.35f);
        EXPECT_TRUE(control.MayMove());
    }
}

TEST_F(CombatNodesTest, FreezeOutlastsItsAction) {
    const int32_t freeze = Define(
        R"({"class": "Sequence", "children": [{"class": "DizzyNode"}, {"class": "KeepRunningNode", "durationTime": 200}]})");
    Begin();
    const ActorState frozen{{"moveable", "0"}, {"controllable", "0"}, {"weapon", "0"},
                            {"gravity", "0"},  {"thinks", "0"},       {"walks", "0"}};
    ExpectChangesUntilEnd(freeze, ActorKind::Bot, frozen, /*lasting=*/frozen);
}

TEST_F(CombatNodesTest, StunnedPlayerCanBeFrozen) {
    const int32_t stun = DefineNode("DizzynessNode", "", 500), freeze = Define(R"({"class": "DizzyNode"})");
    Begin();
    GameEntity& player = AddActor(1, ActorKind::Local);
    Start(player, stun);
    Start(player, freeze);
    EXPECT_EQ(Running(player, stun), 0);
    EXPECT_FALSE(player.localControlComponent()->Controllable);
}

TEST_F(CombatNodesTest, OverlappingSlowsRestoreOldSpeed) {
    const int32_t briefHalf = DefineSpeedScale(0.5f, 300), longHalf = DefineSpeedScale(0.5f, 600);
    const int32_t briefStop = DefineSpeedScale(0, 300), longStop = DefineSpeedScale(0, 600);
    Begin();
    GameEntity& actor = AddActor(1, ActorKind::Remote);
    // Something else has already reduced the usual 5 m/s.
    constexpr float kOldSpeed = 4;
    actor.actorDataComponent()->ModifyLocalScale(PROPERTY_DATA_TYPE_SPEED, kOldSpeed / 5, /*remove=*/false);

    // It makes no difference which action starts first.
    ExpectSpeeds(actor, {briefHalf, longHalf}, kOldSpeed / 4, kOldSpeed / 2, kOldSpeed);
    ExpectSpeeds(actor, {longHalf, briefHalf}, kOldSpeed / 4, kOldSpeed / 2, kOldSpeed);
    ExpectSpeeds(actor, {briefStop, longHalf}, 0, kOldSpeed / 2, kOldSpeed);
    ExpectSpeeds(actor, {longHalf, briefStop}, 0, kOldSpeed / 2, kOldSpeed);
    ExpectSpeeds(actor, {briefStop, longStop}, 0, 0, kOldSpeed);
    ExpectSpeeds(actor, {longStop, briefStop}, 0, 0, kOldSpeed);
}

TEST_F(CombatNodesTest, FreezeForcesOtherActionsToStop) {
    // Starts the action `followUp` if it is ended by a forced stop (`breakTriggerType` 2), but not if it ends on its
    // own.
    const int32_t followUp = Define(R"({"class": "KeepRunningNode"})");
    const int32_t other = Define(Format(R"({{"class": "TriggerActionOnEndNode", "attribute": {{"bOnlyBreak": true,
        "breakTriggerType": 2, "actionID": {0}}}}})",
                                        followUp));
    const int32_t freeze = Define(kFreeze);
    Begin();
    GameEntity& player = AddActor(1);
    Start(player, other);
    Start(player, freeze);
    EXPECT_EQ(Running(player, other), 0);
    EXPECT_EQ(Running(player, freeze), 1);
    StepFor(0.2f);
    EXPECT_EQ(Running(player, followUp), 1);
}

TEST_F(CombatNodesTest, RecoverNodeUndoesFreeze) {
    const int32_t freeze = Define(kFreeze);
    Begin();
    GameEntity& player = AddActor(1);
    const ActorState before = Observe(player);
    Start(player, freeze);
    EXPECT_NE(Observe(player), before);
    StepFor(0.2f);
    EXPECT_EQ(Changes(before, Observe(player)), ActorState{});
}

TEST_F(CombatNodesTest, PushOfRemotePlayerLastsUntilItIsStopped) {
    const int32_t push = DefinePush();
    Begin();
    GameEntity& remote = AddActor(1, ActorKind::Remote);
    Start(remote, push);
    EXPECT_TRUE(remote.velocityComponent()->Add_velocity() == kPushSpeed);
    EXPECT_TRUE(BattleValues().kLuaTmpVector24 == Vector2()) << "should leave no movement hint";
    remote.actionV2Component()->RemoveAllAction(EInterruptType_Force);
    EXPECT_TRUE(remote.velocityComponent()->Add_velocity() == Vector3::Zero());
}

TEST_F(CombatNodesTest, PushOfLocalPlayerIsSimulatedAndLeavesMovementHint) {
    const int32_t push = DefinePush();
    Begin();
    GameEntity& player = AddActor(1);
    Start(player, push);
    EXPECT_TRUE(player.inputStateComponent()->PendingAddVel == kPushSpeed + Vector3::Up())
        << "a simulated upward push should be 1 m/s faster";
    // A hint consists of the type of the node and its force. The next `TriggerNode` sends it to the server.
    EXPECT_TRUE(BattleValues().kLuaTmpVector24 == Vector2(EActionNodeType_PushNode, 10));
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
