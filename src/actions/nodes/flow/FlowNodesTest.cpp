/*
 * Runs action trees, written as JSON texts, in a simulated battle and checks how many steps they
 * last, what they change in the actor, which requests they send and which follow-up actions they
 * start. A battle test first defines its actions and tables, then calls `Begin`, and only then
 * adds actors and starts actions on them. Time advances in steps of a fifteenth of a second, from
 * which the expected step counts follow. The derived fixtures prepare a dying monster, a skill
 * that repeats a child, and two actors that judge the same conditions. The last three tests
 * inspect trees and export records without a battle.
 */
#include "actions/nodes/base/ActionExportData.h"
#include "actions/nodes/base/ActionNode.h"
#include "actions/nodes/testing/NodeTest.h"
#include "actions/runner/InterruptComponent.h"
#include "actions/tree/BehaviourTree.h"
#include "battle/BattleWorld.h"
#include "battle/GameLayers.h"
#include "battle/GameValues.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/combat/buffs/BuffComponent.h"
#include "battle/movement/input/InputStateComponent.h"
#include "battle/pve/PVE2MonsterDataComponent.h"
#include "battle/weapons/InitialWeaponComponent.h"
#include "battle/weapons/WeaponComponent.h"
#include "engine/physics/Collider.h"
#include "engine/time/Time.h"
#include "protocol/messages/TablesAToF.h"

namespace Quillory {

using namespace PbProtocol;

// Holds the helpers that build trees as text and measure their runs. The fixtures further down
// derive from it, so a change here affects their tests as well.
class FlowNodesTest : public NodeTest {
protected:
    // Builds the JSON of one node. `attribute` is the inside of the attribute object, without its
    // braces. A duration of 0 is left out, so that the node keeps its default:
    // `Node("KeepRunningNode", {}, 200)` gives `{"class": "KeepRunningNode", "attribute": {},
    // "durationTime": 200}`.
    static std::string Node(const std::string& name, const std::string& attribute = {}, int duration = 0) {
        return R"({"class": ")" + name + R"(", "attribute": {)" + attribute + "}" +
               (duration ? R"(, "durationTime": )" + std::to_string(duration) : "") + "}";
    }
    // Builds the JSON of a node with children, which are given as one text with commas between
    // them. `fields` is put directly before `"children"`, so it must end with a comma if it isn't
    // empty.
    static std::string Of(const std::string& composite, const std::string& children, const std::string& fields = {}) {
        return R"({"class": ")" + composite + R"(", )" + fields + R"("children": [)" + children + "]}";
    }
    // Keeps a test with an action that doesn't end from looping forever. 50 steps are about 3.3 s,
    // longer than the trees measured here need to finish.
    static constexpr int kMaxSteps = 50;
    /// Starts the action and returns how many steps it runs for, up to `kMaxSteps`.
    int StepsOf(GameEntity& actor, int32_t action) {
        // The action may destroy its own actor. The reference then becomes false, and the loop
        // below must check it before it passes `actor` to `Running`.
        const EntityRef alive = &actor;
        Start(actor, action);
        int steps = 1;
        // The first step has already been counted, so an action that ends while starting gives 1.
        // A result of `kMaxSteps` means that the action was still running before the last step.
        for (; steps < kMaxSteps && alive && Running(actor, action) > 0; ++steps) Step();
        return steps;
    }
    /// Expects that actions with these trees run for the given numbers of steps. An action starts in the first step,
    /// and each further step takes 67 ms. `skillDurationTime` is 100 ms.
    void ExpectSteps(const std::vector<std::pair<std::string, int>>& treesAndSteps, bool destroysActor = false) {
        // Actions are numbered from 1 in the order of the list, so a tree can refer to itself or
        // to another one by its position.
        int32_t action = 0;
        for (const auto& [tree, steps] : treesAndSteps) DefineAs(++action, tree, {}, R"("skillDurationTime": [100])");
        Begin();
        // Run each tree twice, because the second run reuses the pooled tree of the first.
        int32_t actorIndex = 0;
        // `action` starts again at 1 in the second run, to reach the same definitions, but
        // `actorIndex` goes on, because the actors of the first run may still exist.
        for (int run = 0; run < 2; ++run) {
            action = 0;
            for (const auto& [tree, steps] : treesAndSteps) {
                // The actor is remote, so nodes that are limited to the local player have no
                // effect here. It is kept as an `EntityRef` because the check below must still
                // work after the actor has been destroyed.
                const EntityRef actor = &AddActor(++actorIndex, ActorKind::Remote);
                EXPECT_EQ(StepsOf(*actor, ++action), steps) << tree;
                // Applies to every tree of the call, so trees that destroy the actor can't share a
                // list with trees that don't.
                EXPECT_EQ(!actor, destroysActor) << tree;
            }
        }
    }
    /// Ends the action in each of the possible ways, and returns those after which the action `next` was started.
    std::vector<EInterruptType> EndsFollowedBy(int32_t next, GameEntity& actor, int32_t action) {
        // Keeps the order of the list below, so the expected vectors must name the kinds of end in
        // that same order.
        std::vector<EInterruptType> found;
        for (const EInterruptType end :
             {EInterruptType_None, EInterruptType_Physic, EInterruptType_Force, EInterruptType_PassiveRepeated}) {
            Start(actor, action);
            actor.actionV2Component()->RemoveAction(action, end);
            // Gives a requested follow-up the chance to start before it is counted.
            Step();
            if (Running(actor, next) == 1) found.push_back(end);
            // Removes the follow-up before the next kind of end is tried. Otherwise it would still
            // be running, and would be taken for one that the next end has started.
            actor.actionV2Component()->RemoveAction(next, EInterruptType_None);
        }
        return found;
    }
    // Reads a tree directly from its text, for tests that only look at the nodes and don't run
    // them.
    static TreeGraph ReadGraph(const std::string& json) {
        std::string error;
        TreeGraph graph;
        FieldContext context;
        graph.Read(Json::Parse(json, error).value(), context);
        return graph;
    }
    /// Writes the exported tree to a text, and returns what is read from it.
    static NodeV2TreeData WriteAndRead(const NodeV2TreeData& tree) {
        // The format holds a list of trees, so the tree is wrapped in a list of one and taken out
        // again after reading.
        return ReadRecord<NodeV2Datas>(PrintRecord(NodeV2Datas{{tree}}), "export").value().nodeDatas.at(0);
    }
    // Adds a box 1 m wide, 4 m high and 1 m deep. `centre` is its middle, so a wall at z = 1.5 has
    // its front at z = 1, and one at y = 1 reaches up to y = 3.
    static void AddWall(const Vector3& centre) {
        SceneObject& wall = SceneObject::Create("Wall");
        wall.SetLayer(BattleLayers()._groundLayer);
        wall.GetTransform().SetPosition(centre);
        wall.AddComponent<BoxCollider>().SetBox({}, {1, 4, 1});
    }
};

TEST_F(FlowNodesTest, TriggerSendsActionContext) {
    constexpr int32_t kAllParts =
        ActionMask::Targets | ActionMask::Position | ActionMask::Direction | ActionMask::Motion;
    // `isAction` is turned off to show that the setting reaches the message; the next test expects
    // true for triggers that leave it out.
    const int32_t trigger =
        Define(Node("TriggerNode", Format(R"("dataMask": {0})", kAllParts)), R"("isAction": false)");
    Begin();
    // Listening must begin before the action starts, because the request is sent during the start.
    // `sent` is a reference to a list that grows with each message.
    auto& sent = Listen<C2BattleActionReq>(MSGID_C2BATTLE_ACTION_REQ);
    // The callback fills in the request before the action starts. The mask must name the same
    // parts as the node's own `dataMask`, so that all four of them are present and asked for.
    Start(AddActor(1), trigger, [](ActionRequestData& request) {
        request.dataMask = kAllParts;
        request.actionData = {
            .position = {-1.239f, INFINITY, 2.5f}, .direction = {-0.875f, -0.625f, 1}, .motionTime = 2};
        request.actionData.motionPath.push_back({1, 2, 3, 0.25f});
    });

    // Stops the test if nothing was sent, because the checks below read `sent[0]`.
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_TRUE(sent[0].actionTblId == trigger && sent[0].actorIndex == 1 && sent[0].dataMask == kAllParts &&
                !sent[0].isAction);
    // Messages contain hundredths. Positions are truncated, and infinity becomes the minimum number. 1 is added to each
    // component of a direction, and the result is rounded, halves to even: -0.875 becomes 12.5, and then 12.
    PbProtocol::ActionData expected{.path = {{.x = 100, .y = 200, .z = 300, .w = 25}}, .time = 2};
    // -1.239 m is -123.9 hundredths. Truncation towards zero gives -123, whereas rounding down or
    // to the nearest number would give -124.
    expected.pos.Make() = {.x = -123, .y = INT32_MIN, .z = 250};
    // -0.625 becomes 37.5, which goes up to the even 38, while 12.5 goes down to 12. Together the
    // two values tell halves to even apart from halves always up or always down. The 1 becomes 200
    // without rounding.
    expected.dir.Make() = {.x = 12, .y = 38, .z = 200};
    EXPECT_EQ(ToText(*sent[0].actionData), ToText(expected));
}

// Covers who uses up the hint that a movement node leaves in a global value: the first reported
// trigger that doesn't ask for targets.
TEST_F(FlowNodesTest, NextTriggerWithoutTargetsSendsMovementHint) {
    const int32_t withTargets = Define(Node("TriggerNode", Format(R"("dataMask": {0})", ActionMask::Targets)));
    const int32_t withoutTargets = Define(Node("TriggerNode"));
    Begin();
    auto& sent = Listen<C2BattleActionReq>(MSGID_C2BATTLE_ACTION_REQ);
    GameEntity& player = AddActor(1);
    // An earlier movement node has left this hint, which consists of its type and its force.
    BattleValues().kLuaTmpVector24 = {static_cast<float>(EActionNodeType_AccSpeedNode), 1.237f};
    // The order of these starts matters. The first trigger asks for targets and the second belongs
    // to a remote player, so both must leave the hint where it is. The bot then takes it, and
    // nothing remains for the last trigger.
    Start(player, withTargets);
    Start(AddActor(2, ActorKind::Remote), withoutTargets);
    Start(AddActor(3, ActorKind::Bot), withoutTargets);
    Start(player, withoutTargets);

    ASSERT_EQ(sent.size(), 3u) << "the action of the remote player should not be reported";
    // The player asked for targets but had none. The list must stay empty and not be filled with
    // the hint.
    EXPECT_TRUE(sent[0].actionData->target.empty());
    EXPECT_TRUE(sent[1].actorIndex == 3 && sent[1].dataMask == 0 && sent[1].isAction);
    // The force of 1.237 is sent in hundredths and truncated like a position: 123.7 becomes 123.
    const PbProtocol::ActionData hint{.target = {{.index = 123, .part = EActionNodeType_AccSpeedNode}}};
    EXPECT_EQ(ToText(*sent[1].actionData), ToText(hint))
        << "the bot's message should contain the hint as a target: the force as its index, the node type as its part";
    EXPECT_TRUE(sent[2].actionData->target.empty()) << "the hint should be sent only once";
}

TEST_F(FlowNodesTest, OnlySimulatedActionIsSentWithNextMove) {
    const int32_t simulated = Define(Node("TriggerNode"), R"("isNeedSimulate": true)");
    const int32_t other = Define(Node("TriggerNode"));
    Begin();
    GameEntity& player = AddActor(1);
    Start(player, simulated);
    Start(player, other);
    // Compares the whole list, so a second entry for the same action would also fail.
    EXPECT_EQ(player.inputStateComponent()->ActionTblIds, std::vector{simulated});
}

TEST_F(FlowNodesTest, FollowUpStartsOnlyAfterGivenKindsOfEnd) {
    // The ID is fixed because the settings below refer to the follow-up as action 7. It keeps
    // running, so that it can still be counted after the step in which it starts.
    const int32_t next = DefineAs(7, Node("KeepRunningNode"));
    const auto followedBySeven = [this](const std::string& settings) {
        return Define(Node("TriggerActionOnEndNode", R"("actionID": 7, )" + settings));
    };
    // Without `breakTrigger`, no kind of interruption starts the follow-up, and only the normal
    // end remains.
    const int32_t afterNormalEnd = followedBySeven(R"("breakTrigger": false)");
    // `bOnlyBreak` excludes the normal end, and the type narrows the interruptions down to the
    // physical one.
    const int32_t afterHit = followedBySeven(R"("bOnlyBreak": true, "breakTriggerType": 1)");
    // Without `bOnlyBreak`, the type limits the interruptions but leaves the normal end in place.
    const int32_t afterNormalEndOrStop = followedBySeven(R"("breakTriggerType": 2)");
    Begin();
    GameEntity& actor = AddActor(1, ActorKind::Remote);
    EXPECT_EQ(EndsFollowedBy(next, actor, afterNormalEnd), std::vector{EInterruptType_None});
    EXPECT_EQ(EndsFollowedBy(next, actor, afterHit), std::vector{EInterruptType_Physic});
    EXPECT_EQ(EndsFollowedBy(next, actor, afterNormalEndOrStop),
              (std::vector{EInterruptType_None, EInterruptType_Force}));
}

// With no settings about interruptions, all four kinds of end start the follow-up. That makes the
// missing context the only reason why the second action has none.
TEST_F(FlowNodesTest, FollowUpStartsOnlyIfItsContextExists) {
    const int32_t next = DefineAs(7, Node("KeepRunningNode"));
    const int32_t passesPosition =
        Define(Node("TriggerActionOnEndNode", Format(R"("actionID": 7, "dataMask": {0})", ActionMask::Position)));
    const int32_t passesTargets =
        Define(Node("TriggerActionOnEndNode", Format(R"("actionID": 7, "dataMask": {0})", ActionMask::Targets)));
    Begin();
    GameEntity& actor = AddActor(1, ActorKind::Remote);
    // The action has no targets. Its position is that of the actor.
    EXPECT_EQ(EndsFollowedBy(next, actor, passesPosition),
              (std::vector{EInterruptType_None, EInterruptType_Physic, EInterruptType_Force,
                           EInterruptType_PassiveRepeated}));
    // Not even the normal end starts the follow-up, because it was told to pass on targets and
    // there are none.
    EXPECT_EQ(EndsFollowedBy(next, actor, passesTargets), std::vector<EInterruptType>{});
}

// With `bScence`, the follow-up runs on the scene and not on the actor, so it is looked up in the
// scene's component. It can't take its place from an owner, and needs the position passed on by
// the action.
TEST_F(FlowNodesTest, EachFollowUpOnSceneStartsAtPositionOfActor) {
    DefineAs(7, Node("KeepRunningNode"));
    const int32_t action = Define(
        Node("TriggerActionOnEndNode",
             Format(R"("actionID": 7, "immediate": true, "bScence": true, "dataMask": {0})", ActionMask::Position)));
    Begin();
    GameEntity& actor = AddActor(1, ActorKind::Remote, {3, 0, 4});
    Start(actor, action);
    // The second start shows that a follow-up already running on the scene neither blocks another
    // one nor is replaced by it.
    Start(actor, action);
    const auto trees = GetSceneComponent<ActionV2Component>()->GetActionBTDict();
    ASSERT_EQ(trees.size(), 2u);
    // Looks at the second tree, so the position must be passed on each time and not just for the
    // first follow-up.
    EXPECT_TRUE(trees[1]->actionContext.actionPosition == Vector3(3, 0, 4));
}

TEST_F(FlowNodesTest, NodesEndOnTime) {
    // The delay has counted 67, 133 and 200 ms after its three checks, and 200 is the first value
    // above 140. The last node ignores its own 900 ms in favour of the action's 100 ms: 0, 67 and
    // 133 ms have passed in its three steps, and 133 is the first value above 100.
    ExpectSteps({
        // A delay includes the first step.
        {R"({"class": "WaitUntil", "condition": )" + Node("DelayNode", R"("DelayTime": 140)") + "}", 3},
        // A duration must be exceeded. After the first step and 3 others, exactly 200 ms have passed, so the node ends
        // in the next one.
        {Node("KeepRunningNode", {}, 200), 5},
        {R"({"class": "KeepRunningNode", "durationTime": 900, "useSkillDurationTime": true})", 3},
    });
}

TEST_F(FlowNodesTest, NodesForOthersEndImmediately) {
    // A duration of 1 ms isn't exceeded in the first step, where no time has passed, but is in the
    // second.
    const std::string lastsTwoSteps = Node("KeepRunningNode", {}, 1);
    // The second tree takes exactly as long as its last node alone, so the two nodes before it
    // cost no step. As `destroysActor` is left out, the actor must also survive the `SuicideNode`.
    ExpectSteps({
        // The actor isn't the local player.
        {R"({"class": "KeepRunningNode", "isLocalPlayer": true})", 1},
        // The first two nodes only do something on the server.
        {Of("Sequence", Node("SuicideNode") + "," + Node("RegisterBuffInterruptNode") + "," + lastsTwoSteps), 2},
    });
}

TEST_F(FlowNodesTest, NodesDestroyActorOnTime) {
    // A delay of 140 ms takes 3 steps because it includes the first one, as in `DelayNode`; a
    // duration of 140 ms would take 4. In the third tree the end of the node destroys the actor
    // although the delay is far from over.
    ExpectSteps(
        {
            {Node("DestroyEntityNode"), 1},
            {Node("DestroyEntityNode", R"("delayExecuteTime": 140)"), 3},
            // The node's duration of 10 ms ends before the delay.
            {Node("DestroyEntityNode", R"("delayExecuteTime": 9000)", 10), 2},
            {Node("DestroyEntityOnEndNode", {}, 100), 3},
        },
        /*destroysActor=*/true);
}

// The first child would keep the action running until `kMaxSteps`. A result of 1 step therefore
// shows that the second child has stopped the whole tree, including its own node, while it was
// starting.
TEST_F(FlowNodesTest, ActionCanCancelItself) {
    // The action's own ID is 1.
    ExpectSteps(
        {{Of("Parallel", Node("KeepRunningNode") + "," + Node("CancelRunningActionNode", R"("actionID": 1)")), 1}});
}

TEST_F(FlowNodesTest, CancelStopsOnlyActionsRequestedBeforeIt) {
    const int32_t fire = DefineAs(1, Node("KeepRunningNode"));
    const int32_t cancelFire = DefineAs(2, Node("CancelRunningActionNode", R"("actionID": 1)"));
    Begin();
    GameEntity& actor = AddActor(1, ActorKind::Remote);
    ActionV2Component& actions = *actor.actionV2Component();
    // Returns how many instances of `fire` are running after a step with these requests.
    const auto fireCountAfter = [&](std::initializer_list<int32_t> requestsOfOneStep) {
        // `Add` only requests the actions. They all start in the one step below, which is what
        // makes their order within a step matter.
        for (const int32_t action : requestsOfOneStep) actions.Add(action);
        Step();
        const auto count = Running(actor, fire);
        // Clears the actor, so that an instance left by one case isn't counted in the next.
        actions.RemoveAllAction(EInterruptType_None);
        return count;
    };
    EXPECT_EQ(fireCountAfter({cancelFire}), 0);
    // `fire` is requested after the cancel, so it survives, although it already exists when the
    // cancel node runs.
    EXPECT_EQ(fireCountAfter({cancelFire, fire}), 1);
    EXPECT_EQ(fireCountAfter({fire, cancelFire}), 0);

    // It makes no difference if the actor already fires.
    Start(actor, fire);
    // The running instance comes from an earlier step and was thus requested before the cancel, so
    // it is stopped.
    EXPECT_EQ(fireCountAfter({cancelFire}), 0);
    Start(actor, fire);
    // Two instances exist when the cancel runs. The old one is stopped and the new one continues;
    // 2 would mean that the cancel had no effect, and 0 that it ignored the order.
    EXPECT_EQ(fireCountAfter({cancelFire, fire}), 1);
    Start(actor, fire);
    // Both the old and the new instance precede the cancel, so it must stop more than the first
    // match.
    EXPECT_EQ(fireCountAfter({fire, cancelFire}), 0);
}

// The exception for later requests must not outlast the step in which they were made. When the
// cancel node is reached after 0.4 s, the shield has to stop even if it was requested after the
// timer.
TEST_F(FlowNodesTest, DelayedCancelStopsActionStartedInSameStep) {
    const int32_t shield = DefineAs(1, Node("KeepRunningNode"));
    const int32_t timer = DefineAs(2, Of("Sequence", Node("KeepRunningNode", {}, 400) + "," +
                                                         Node("CancelRunningActionNode", R"("actionID": 1)")));
    Begin();
    GameEntity& actor = AddActor(1, ActorKind::Remote);
    // The same actor serves both orders. The first round leaves nothing behind, because the shield
    // has been stopped and the timer has finished.
    for (const auto& order : {std::vector{shield, timer}, std::vector{timer, shield}}) {
        for (const int32_t action : order) actor.actionV2Component()->Add(action);
        StepFor(0.2f);
        EXPECT_EQ(Running(actor, shield), 1) << "the timer should wait for 0.4 s";
        StepFor(0.4f);
        EXPECT_EQ(Running(actor, shield), 0) << order.front();
    }
}

// Starts each test with one monster that has already been counted as dying but whose death action
// hasn't started. The tests then take different ways to remove it, and each way must lower the
// count exactly once.
class DyingMonsterTest : public FlowNodesTest {
protected:
    // Members are initialised before this body runs, so the death action is already defined when
    // `Begin` is called.
    DyingMonsterTest() {
        Begin();
        monster = &AddActor(kMonster, ActorKind::Remote);
        // Stores only a pointer, so the row has to be a member and not a local variable of the
        // constructor.
        monster->actorDataComponent()->profileData = &mRow;
        // Raises the count without starting the death action, which the tests do themselves where
        // they need it.
        monster->actionV2Component()->BeginMonsterDeadAction();
        EXPECT_EQ(CountDyingMonsters(), 1);
    }

    /// Returns the number of monsters that are playing their death action.
    static int32_t CountDyingMonsters() {
        return GetSceneComponent<PVE2MonsterDataComponent>()->CurrentMonsterDeadAction;
    }

    // Must be declared before `mRow`, because members are initialised in the order of their
    // declaration and `mRow` copies this ID.
    const int32_t death = Define(Node("DestroyEntityOnEndNode", {}, 100));
    // Becomes false when the monster is destroyed, so tests can ask for it without touching a dead
    // entity.
    EntityRef monster;

private:
    /// Monsters that only exist on this client are numbered from 100,000.
    static constexpr int32_t kMonster = 100'001;
    /// `templateId3` is the action that removes a dead monster.
    const ActorInfosData mRow{.templateId3 = death};
};

TEST_F(DyingMonsterTest, IsUncountedAtEndOfItsDeathAction) {
    Start(*monster, death);
    EXPECT_EQ(CountDyingMonsters(), 1);
    // Well beyond the 100 ms of the action, whose end destroys the monster.
    StepFor(0.35f);
    EXPECT_FALSE(monster);
    EXPECT_EQ(CountDyingMonsters(), 0);
}

// Here the destruction also ends the running action, so there are two occasions to lower the
// count. If both did, it would be -1.
TEST_F(DyingMonsterTest, IsUncountedOnceIfDestroyedDuringItsDeathAction) {
    Start(*monster, death);
    EXPECT_EQ(CountDyingMonsters(), 1);
    monster->Destroy();
    EXPECT_EQ(CountDyingMonsters(), 0);
}

// Without a running action there is no end of a node to lower the count, so the destruction itself
// must do it.
TEST_F(DyingMonsterTest, IsUncountedIfDestroyedBeforeItsDeathAction) {
    monster->Destroy();
    EXPECT_EQ(CountDyingMonsters(), 0);
}

TEST_F(FlowNodesTest, StateIsRemovedAtEndUnlessConfiguredToStay) {
    const int32_t brief = Define(Node("SetActorStateNode", R"("state": 256)", 200));
    const int32_t lasting = Define(Node("SetActorStateNode", R"("state": 256, "isRevert": false)", 200));
    Begin();
    // "states" is a bit mask: the nodes add 256 (`State::Immune`) to the 1 of a new actor.
    const ActorState immune{{"states", "257"}};
    // Without a `lasting` argument, the actor is expected to be back in its old state after the
    // end.
    ExpectChangesUntilEnd(brief, ActorKind::Remote, immune);
    ExpectChangesUntilEnd(lasting, ActorKind::Remote, immune, /*lasting=*/immune);
}

// If the end of any action simply removed the lock, the end of the brief one at 0.3 s would unlock
// the skill while the lasting one still needs it.
TEST_F(FlowNodesTest, SkillStaysLockedUntilLongerOfTwoActionsEnds) {
    const int32_t brief = Define(Node("SetSkillLockStateNode", R"("autoRevert_lock": true)", 300));
    const int32_t lasting = Define(Node("SetSkillLockStateNode", R"("autoRevert_lock": true)", 600));
    Begin();
    GameEntity& player = AddActor(1);
    const auto isLocked = [&] { return Observe(player)["expendable skill locked"] == "1"; };
    // It makes no difference which one starts first.
    for (const auto& [first, second] : {std::pair{brief, lasting}, {lasting, brief}}) {
        Start(player, first);
        Start(player, second);
        // After 0.4 s the brief action is over and the lasting one, with its 0.6 s, is not. The
        // second wait leads to 0.8 s, when both are over.
        StepFor(0.4f);
        // Makes sure that the moment is the intended one. If the brief action were still running,
        // the lock would prove nothing.
        ASSERT_EQ(Running(player, brief), 0);
        EXPECT_TRUE(isLocked());
        StepFor(0.4f);
        EXPECT_FALSE(isLocked());
    }
}

TEST_F(FlowNodesTest, LocalControllerNodeInvertsItsSettingAtEnd) {
    const int32_t forbidsMoving = Define(Node("LocalControllerNode", {}, 200));
    const int32_t allowsMoving = Define(Node("LocalControllerNode", R"("bMoveable": true)", 200));
    Begin();
    // The node intentionally sets the opposite of `bMoveable` instead of the old value.
    const ActorState cannotMove{{"moveable", "0"}};
    ExpectChangesUntilEnd(forbidsMoving, ActorKind::Bot, cannotMove);
    // Nothing changes while this node runs, since a new actor can move anyway. Its end then sets
    // the opposite of true, and the actor remains unable to move.
    ExpectChangesUntilEnd(allowsMoving, ActorKind::Bot, {}, /*lasting=*/cannotMove);
}

TEST_F(FlowNodesTest, NodesRestoreActorAtTheirEnd) {
    const int32_t lockSkill = Define(Node("SetSkillLockStateNode", R"("autoRevert_lock": true)", 200));
    const int32_t disableAI = Define(Node("DisableAILogicNode", {}, 200));
    const int32_t interruptible =
        Define(Node("InterruptRegistNode", Format(R"("physicsHitType": {0})", EPhysicsHitType_ShieldBreak), 200));
    // The `inputDirType` 4 forbids to move.
    const int32_t forbidMoving = Define(Of(
        "Sequence", Node("SetActiveActionIDNode", R"("inputDirType": 4)") + "," + Node("ExitSkillSimNode", {}, 200)));
    Begin();
    ExpectChangesUntilEnd(lockSkill, ActorKind::Bot, {{"expendable skill locked", "1"}});
    ExpectChangesUntilEnd(disableAI, ActorKind::Bot, {{"thinks", "0"}, {"walks", "0"}});
    ExpectChangesUntilEnd(interruptible, ActorKind::Remote, {{"interrupts", "1"}});
    // Needs the local player, because both nodes of the sequence are limited to it.
    ExpectChangesUntilEnd(forbidMoving, ActorKind::Local, {{"move type", "4"}});
}

TEST_F(FlowNodesTest, WallAheadInterruptsRemoteActor) {
    const int32_t untilWall =
        Define(Node("InterruptRegistNode", Format(R"("physicsHitType": {0})", EPhysicsHitType_Horizontal)));
    Begin();
    GameEntity& actor = AddActor(1, ActorKind::Remote);
    actor.stateComponent()->AddState(State::OnGrounded);
    Start(actor, untilWall);
    // Shows that the action runs on as long as nothing is in the way, so that its later end can be
    // put down to the wall.
    Step(3);
    EXPECT_EQ(Running(actor, untilWall), 1);
    // The front of the wall is 1 m away, which is how far the node looks ahead.
    AddWall({0, 1, 1.5f});
    Step(2);
    EXPECT_EQ(Running(actor, untilWall), 0);
}

TEST_F(FlowNodesTest, LandingInterruptsRemoteActor) {
    const int32_t untilLanding =
        Define(Node("InterruptRegistNode", Format(R"("physicsHitType": {0})", EPhysicsHitType_VerticalBottom)));
    Begin();
    GameEntity& actor = AddActor(1, ActorKind::Remote);
    // The wall stands where it ends the action in the previous test. It is there from the
    // beginning, to show that this hit type ignores it.
    AddWall({0, 1, 1.5f});
    // The actor starts on the ground. That state alone must not count as landing; only the change
    // from air to ground does.
    actor.stateComponent()->AddState(State::OnGrounded);
    Start(actor, untilLanding);
    Step(3);
    EXPECT_EQ(Running(actor, untilLanding), 1) << "the actor should have to leave the ground first";
    actor.stateComponent()->RemoveState(State::OnGrounded);
    Step(2);
    EXPECT_EQ(Running(actor, untilLanding), 1) << "the actor is in the air, and the wall should not matter";
    actor.stateComponent()->AddState(State::OnGrounded);
    Step(2);
    EXPECT_EQ(Running(actor, untilLanding), 0);
}

// Provides a skill with two levels of parameters and bots that carry it as a buff. The node under
// test finds its parameters through the buff, so a bot without the matching one can't run it.
class RepeatingNodeTest : public FlowNodesTest {
protected:
    static constexpr int32_t kSkill = 5;

    // The table is added here because it must exist before the tests call `Begin`.
    RepeatingNodeTest() {
        BuffInfosData skill{.tblId = kSkill};
        // One text per level: search radius | seconds per cycle | number of bullets | explosion radius.
        skill.buff_params.Make().strlist = {"9|0.3|2|4", "9|0.1|3|4"};
        AddTable(BuffInfos{.infos = {skill}});
    }

    /// Defines an action that repeats the child in each cycle of the skill.
    int32_t DefineRepeating(const std::string& child, int32_t skillId = kSkill) {
        // The field ends with a comma because `Of` puts it directly before the children.
        return Define(Of("PassiveRepeatedRegistNode", child, Format(R"("skillId": {0}, )", skillId)));
    }
    GameEntity& AddBotWithSkill(int32_t level) {
        // The index depends on the level, so that bots of different levels can exist together:
        // level 0 gives actor 1, and level 9 gives actor 10.
        GameEntity& bot = AddActor(level + 1, ActorKind::Bot);
        constexpr int64_t kNeverEnds = -1;
        bot.buffComponent()->AddBuff(kSkill, kNeverEnds, /*inflictionIndex=*/ActorIndex(bot), level);
        return bot;
    }
    // Takes the actor's first tree, so the repeating action must be running and must have been
    // started before any other.
    static const Blackboard& BlackboardOf(const GameEntity& actor) {
        return *actor.actionV2Component()->GetActionBTDict().front()->GetBlackboard();
    }
};

TEST_F(RepeatingNodeTest, ReadsParametersOfSkillLevel) {
    const int32_t action = DefineRepeating(Node("KeepRunningNode"));
    Begin();
    // Level 9 lies beyond the two texts of the skill, and must neither fail nor fall back to the
    // first text.
    GameEntity &beginner = AddBotWithSkill(0), &expert = AddBotWithSkill(9);
    Start(beginner, action);
    EXPECT_EQ(BlackboardOf(beginner).Get<int>("BulletCount"), 2);
    EXPECT_EQ(BlackboardOf(beginner).Get<float>("SearchTargetRadius"), 9);
    Start(expert, action);
    EXPECT_EQ(BlackboardOf(expert).Get<int>("BulletCount"), 3) << "should use the last text";
    EXPECT_EQ(BlackboardOf(expert).Get<float>("SearchTargetRadius"), 9);
}

TEST_F(RepeatingNodeTest, InterruptsChildInEachCycle) {
    // Each time the child is interrupted, it starts action 7, which sends a request.
    DefineAs(7, Node("TriggerNode"));
    // With `bOnlyBreak`, a normal end of the child sends nothing, so each request stands for one
    // interruption.
    const int32_t action = DefineRepeating(Node("TriggerActionOnEndNode", R"("actionID": 7, "bOnlyBreak": true)"));
    Begin();
    auto& sent = Listen<C2BattleActionReq>(MSGID_C2BATTLE_ACTION_REQ);
    // Cycles are rounded up to whole steps: the 0.3 s of the first level to 5, and the 0.1 s of the last to 2.
    for (const auto& [level, stepsPerCycle] : {std::pair{0, 5}, {9, 2}}) {
        sent.clear();
        GameEntity& bot = AddBotWithSkill(level);
        Start(bot, action);
        // The start of the action opens the first cycle but doesn't complete it.
        EXPECT_EQ(BlackboardOf(bot).Get<int>("FireCnt"), 0);
        constexpr int kSteps = 21;
        Step(kSteps);
        // Only complete cycles count: 21 steps hold 4 cycles of 5 steps and 10 cycles of 2, each
        // with one step left over.
        const int cycles = kSteps / stepsPerCycle;
        EXPECT_EQ(BlackboardOf(bot).Get<int>("FireCnt"), cycles);
        EXPECT_EQ(std::ssize(sent), cycles);
        // The action would otherwise go on and add its requests to those counted for the next bot.
        bot.Destroy();
    }
}

// The child does nothing on the client and ends at once. The parent must not end with it, but stay
// until the next cycle, so the action reaches the limit of steps with both cycle lengths.
TEST_F(RepeatingNodeTest, WaitsForNextCycleAfterChildHasFinished) {
    const int32_t action = DefineRepeating(Node("SuicideNode"));
    Begin();
    EXPECT_EQ(StepsOf(AddBotWithSkill(0), action), kMaxSteps);
    EXPECT_EQ(StepsOf(AddBotWithSkill(9), action), kMaxSteps);
}

TEST_F(RepeatingNodeTest, FailsWithoutBuff) {
    // The bots carry the buff `kSkill`, so the node looks for one that they don't have and ends
    // the action in its first step.
    const int32_t action = DefineRepeating(Node("KeepRunningNode"), kSkill + 1);
    Begin();
    EXPECT_EQ(StepsOf(AddBotWithSkill(0), action), 1);
    EXPECT_EQ(StepsOf(AddBotWithSkill(9), action), 1);
}

/// The actions of the player and an enemy each begin with the same condition. The player has no camp, and is 4 m away
/// from the enemy. Each of the two is the source (`srcIndex`) of the other one's action.
class ConditionNodesTest : public FlowNodesTest {
protected:
    // The values serve both as actor indices and as bits, so the results of the two actors can be
    // added: 1 + 2 is `Both`.
    enum TrueFor : int32_t { Nobody = 0, Player = 1, Enemy = 2, Both = 3 };
    // `settings` is the inside of the node's attribute object, and may be empty.
    struct Case {
        const char *node, *settings;
        TrueFor trueFor;
    };

    /// Starts the battle. The test can then prepare the actors, and call `ExpectResults`.
    void BeginWith(std::vector<Case> cases) {
        // Each case becomes an action numbered by its position, starting from 1. `ExpectResults`
        // counts in the same way to find the action of a case.
        mCases = std::move(cases);
        int32_t action = 0;
        for (const Case& condition : mCases)
            DefineAs(++action,
                     Of("Sequence", Node(condition.node, condition.settings) + "," + Node("KeepRunningNode")));
        Begin();
        player = &AddActor(Player);
        player->actorDataComponent()->Camp = 0;
        enemy = &AddActor(Enemy, ActorKind::Remote, {4, 0, 0});
    }
    // Must be called after the test has prepared the actors, because the conditions are checked
    // when the actions start.
    void ExpectResults() {
        int32_t action = 0;
        for (const Case& condition : mCases) {
            ++action;
            const int found = (IsTrueFor(*player, action) ? Player : 0) + (IsTrueFor(*enemy, action) ? Enemy : 0);
            EXPECT_EQ(found, condition.trueFor) << condition.node << " " << condition.settings;
        }
    }

    GameEntity *player = nullptr, *enemy = nullptr;

private:
    bool IsTrueFor(GameEntity& actor, int32_t action) {
        Start(actor, action, [&](ActionRequestData& request) {
            // Each actor gets the other one as its source, so a condition that looks at the source
            // gives the opposite result of one that looks at the actor.
            request.srcIndex = ActorIndex(actor) == Player ? Enemy : Player;
            // Gives the two actors different layers, 1 for the player and 2 for the enemy, so that
            // a condition on the layer can tell them apart.
            request.buffLayer = ActorIndex(actor);
            request.dataMask = ActionMask::Position;
            request.actionData.position = {0, 5, 0};
        });
        // In the sequence, a failed condition ends the action before the next node is reached. If
        // it holds, `KeepRunningNode` keeps the action alive to be counted.
        return Running(actor, action) == 1;
    }

    std::vector<Case> mCases;
};

TEST_F(ConditionNodesTest, CheckStateOfActor) {
    // The same two masks hold for nobody without `isUseStates2` and for the enemy with it, so
    // `state2` has no effect unless the flag is set.
    BeginWith({{"LocalControllerConditionNode", "", Player},
               {"OnGroundConditionNode", "", Enemy},
               {"ActorStateConditionNode", R"("states": 64, "state2": 32)", Nobody},
               {"ActorStateConditionNode", R"("states": 64, "state2": 32, "isUseStates2": true)", Enemy},
               {"ExoskeletonConditionNode", "", Nobody}});
    enemy->stateComponent()->AddState(State::OnGrounded);
    ExpectResults();
}

TEST_F(ConditionNodesTest, CheckCharacterAndScore) {
    // Personality 8 is given to the player, yet the second case holds for the enemy: with
    // `isKiller`, the source of the action is examined, and the enemy's source is the player.
    BeginWith({{"PlayerAvatarIdJudgeConditionNode", R"("type": "Hero")", Player},
               {"PersonalTypeConditionNode", R"("personalId": 8, "isKiller": true)", Enemy},
               {"ScoreChangeConditionNode", R"("greater": 10, "less": 20)", Player}});
    const ActorInfosData hero{.avatarId = "Hero"};
    // Only the pointer is stored, so `hero` must stay alive until the results have been checked.
    player->actorDataComponent()->profileData = &hero;
    player->actorDataComponent()->SetActorPersonlityIdByType(12, 8);
    // The two scores lie exactly on the limits of 10 and 20. Only the player passes, so the lower
    // limit is included and the upper one is not.
    player->actorDataComponent()->score = 10;
    enemy->actorDataComponent()->score = 20;
    ExpectResults();
}

TEST_F(ConditionNodesTest, CheckCamp) {
    // The player's camp is the 0 from `BeginWith`, and the enemy keeps the one it was created
    // with. Both actors are judged for all five types, to pin down how a missing camp is treated.
    BeginWith({{"CampJudgeConditionNode", R"("type": 1)", Player},
               {"CampJudgeConditionNode", R"("type": 2)", Enemy},
               {"CampJudgeConditionNode", R"("type": 3)", Nobody},
               {"CampJudgeConditionNode", R"("type": 4)", Both},
               {"CampJudgeConditionNode", R"("type": 5)", Enemy}});
    ExpectResults();
}

TEST_F(ConditionNodesTest, CheckWeapon) {
    // Only the player's weapon is prepared below. The skin with `srcType` 2 still matches for the
    // enemy, because it is looked up on the source of the action, which is the player.
    BeginWith({{"WeaponCoolDownConditionNode", "", Enemy},
               {"WeaponSkinIdConditionNode", R"("weaponSkinId": 31, "srcType": 2)", Enemy},
               {"WeaponSkinIdConditionNode", R"("weaponSkinId": 31, "srcType": 1)", Nobody},
               {"WeaponStarLvConditionNode", R"("weaponStarLv": 3)", Player},
               {"WeaponTypeConditionNode", R"("weaponType": 3)", Player}});
    const WeaponInfosData rifle{.type = EWeaponType_Rifle};
    player->initialWeaponComponent()->skinId = 31;
    player->initialWeaponComponent()->starLv = 3;
    player->initialWeaponComponent()->weaponInfosData = &rifle;
    // Makes the cooldown condition fail for the player, while it holds for the enemy, whose weapon
    // is left as it was created.
    player->weaponComponent()->fireRate = 100;
    ExpectResults();
}

TEST_F(ConditionNodesTest, CheckActionAndBuff) {
    // No preparation is needed for the layer: the requests carry layer 1 for the player and 2 for
    // the enemy, so a required layer of 2 matches the enemy alone.
    BeginWith({{"SkillActionIdConditionNode", "", Player},
               {"BuffLayerConditionNode", R"("buffLayer": 2)", Enemy},
               {"ContainBuffIdConditionNode", R"("iCheckBuffId": 4)", Both}});
    ExpectResults();
}

TEST_F(ConditionNodesTest, CheckSurroundings) {
    BeginWith({{"CheckTargetDisConditionNode", R"("distance": 4)", Enemy},
               {"StandOnInkConditionNode", R"("nChannel": 1, "bUseActorStatus": true)", Player},
               {"StandOnInkConditionNode", "", Nobody},
               {"HitWallConditionNode", "", Player},
               {"HitWallConditionNode", R"("wall": false, "radius": 6)", Both},
               {"HitWallConditionNode", R"("wall": false, "radius": 2)", Nobody}});
    // The front of the wall is 0.7 m ahead of the player, and the enemy stands 4 m to the side.
    // With `wall` set to false, the radius is measured from the requested position {0, 5, 0}. The
    // nearest edge of the wall is 2 m lower and 0.7 m ahead, about 2.1 m away, so a radius of 2
    // just misses it for both actors.
    AddWall({0, 1, 1.2f});
    // Lets the first ink case hold for the player. The case without settings must fail even so.
    player->actorDataComponent()->currentInkChannel = 1;
    ExpectResults();
}

TEST_F(ConditionNodesTest, CheckGraphicsQuality) {
    BeginWith({{"QualityConditionNode", R"("quality": 2)", Both}, {"QualityConditionNode", R"("quality": 4)", Nobody}});
    ExpectResults();
}

TEST_F(FlowNodesTest, ServerNodesAreExported) {
    // Only nodes that the server runs are exported. `nodeTarget` is 0 for nodes that run on both sides, and 1 for those
    // that only run on the server. Without it, the class decides: a `KeepRunningNode` only runs on the client, and an
    // `AddBuffNode` on the server.
    const BehaviourTree tree(ReadGraph(R"({"root": {"class": "Sequence", "children": [{"class": "KeepRunningNode"},
        {"class": "AddBuffNode", "durationTime": 30, "useSkillDurationTime": true, "attribute": {"buffID": 7, "level": 2}},
        {"class": "PushNode", "nodeTarget": 0, "attribute": {"direction": [1, 2, 3]}},
        {"class": "PVE2NormalBulletShootNode", "nodeTarget": 0, "attribute": {"eTargetSearchType": "STT_RandomCircle"}},
        {"class": "DelayNode", "nodeTarget": 1}]}})"));
    NodeV2TreeData exported;
    for (const ActionNodeBase* node : ActionNodesOf(tree)) {
        // `data` is created anew for each node, so nothing is carried over from the previous one.
        // A node that the server doesn't run returns false and is left out, which leaves 4 of the
        // 5 children.
        if (ActionExportData data; node->FillActionExportData(data)) exported.rootNode.children.push_back(data);
    }

    const auto nodes = WriteAndRead(exported).rootNode.children;
    ASSERT_EQ(nodes.size(), 4u);
    EXPECT_TRUE(nodes[0].actionType == EActionNodeType_AddBuffNode && nodes[0].durationTime == 30 &&
                nodes[0].useSkillDurationTime);
    std::string error;
    // Compares parsed values, so the order of the fields and the spaces don't matter. `addType`
    // isn't set in the tree above, and its 1 comes from the default.
    EXPECT_TRUE(Json::Parse(nodes[0].bodyStr, error) ==
                Json::Parse(R"({"buffID": 7, "addType": 1, "level": 2})", error))
        << "fields with default values should be exported, too";
    // The tree gives the direction as an array, but the export writes it as an object with named
    // components.
    EXPECT_THAT(nodes[1].bodyStr, ::testing::HasSubstr(R"("z": 3)"));
    // The tree names the enum value by its text, but the export contains its number.
    EXPECT_THAT(nodes[2].bodyStr, ::testing::HasSubstr(R"("eTargetSearchType": 2)"));
}

TEST_F(FlowNodesTest, SkillParametersAreExported) {
    NodeV2TreeData exported{.actionID = 4};
    exported.configExportData.FillActionConfigData(
        {.skillDurationTime = {100}, .skillParams = {"a"}, .skillBuffList = {"b"}, .skillOtherBuffList = {"c"}});
    // Checks the last of the four lists, so it must neither get lost nor be mixed up with one of
    // those before it.
    EXPECT_EQ(WriteAndRead(exported).configExportData.skillOtherBuffList, std::vector<std::string>{"c"});
}

TEST_F(FlowNodesTest, EditorShowsWhatNodeDoes) {
    const BehaviourTree tree(ReadGraph(R"({"root": {"class": "Sequence", "children": [{"class": "KeepRunningNode"},
        {"class": "AddBuffNode", "attribute": {"buffID": 7, "level": 2}}]}})"));
    // The root has index 0, so the children start at 1. A node without a description of its own is
    // shown by its class name.
    EXPECT_EQ(tree.GetAllNodes()[1]->GetTask()->Info(), "KeepRunningNode");
    // The description is built from the attributes, with the level of 2 before the buff's ID of 7.
    EXPECT_EQ(tree.GetAllNodes()[2]->GetTask()->Info(), "角色添加2级Buff7");
}

}  // namespace Quillory
