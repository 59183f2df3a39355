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

class FlowNodesTest : public NodeTest {
protected:
    static std::string Node(const std::string& name, const std::string& attribute = {}, int duration = 0) {
        return R"({"class": ")" + name + R"(", "attribute": {)" + attribute + "}" +
               (duration ? R"(, "durationTime": )" + std::to_string(duration) : "") + "}";
    }
    static std::string Of(const std::string& composite, const std::string& children, const std::string& fields = {}) {
        return R"({"class": ")" + composite + R"(", )" + fields + R"("children": [)" + children + "]}";
    }
    static constexpr int kMaxSteps = 50;
    /// Starts the action and returns how many steps it runs for, up to `kMaxSteps`.
    int StepsOf(GameEntity& actor, int32_t action) {
        const EntityRef alive = &actor;
        Start(actor, action);
        int steps = 1;
        for (; steps < kMaxSteps && alive && Running(actor, action) > 0; ++steps) Step();
        return steps;
    }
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
    const int32_t all = Define(Node("TriggerNode", Format(R"("dataMask": {0})", kAllParts)),
                               R"("isAction": false, "isNeedSimulate": true)");
    const int32_t bare = Define(Node("TriggerNode"));
    Begin();
    auto& sent = Listen<C2BattleActionReq>(MSGID_C2BATTLE_ACTION_REQ);
    GameEntity& player = AddActor(1);
    // An earlier movement node has left this hint, which consists of its type and its force. The next `TriggerNode`
    // without targets sends it, even if it runs for another actor.
    BattleValues().kLuaTmpVector24 = {static_cast<float>(EActionNodeType_AccSpeedNode), 1.237f};
    Start(player, all, [](ActionRequestData& request) {
        request.dataMask = kAllParts;
        request.actionData = {
            .position = {-1.239f, INFINITY, 2.5f}, .direction = {-0.875f, -0.625f, 1}, .motionTime = 2};
        request.actionData.motionPath.push_back({1, 2, 3, 0.25f});
    });
    Start(AddActor(2, ActorKind::Remote), bare);
    Start(AddActor(3, ActorKind::Bot), bare);
    Start(player, bare);

    ASSERT_EQ(sent.size(), 3u) << "the action of the remote player should not be reported";
    // Messages contain hundredths. Positions are truncated, and infinity becomes the minimum number. Directions are
    // rounded, halves to even, after 1 has been added to each component.
    PbProtocol::ActionData expected{.path = {{.x = 100, .y = 200, .z = 300, .w = 25}}, .time = 2};
    expected.pos.Make() = {.x = -123, .y = INT32_MIN, .z = 250};
    expected.dir.Make() = {.x = 12, .y = 38, .z = 200};
    EXPECT_EQ(ToText(*sent[0].actionData), ToText(expected));
    EXPECT_TRUE(sent[0].actionTblId == all && sent[0].actorIndex == 1 && sent[0].dataMask == kAllParts &&
                !sent[0].isAction);
    const PbProtocol::ActionData hint{.target = {{.index = 123, .part = EActionNodeType_AccSpeedNode}}};
    EXPECT_EQ(ToText(*sent[1].actionData), ToText(hint))
        << "the bot's message should contain the hint as a target: the force as its index, the node type as its part";
    EXPECT_TRUE(sent[1].actorIndex == 3 && sent[1].dataMask == 0 && sent[1].isAction);
    EXPECT_TRUE(sent[2].actionData->target.empty()) << "the hint should be sent only once";
    EXPECT_EQ(player.inputStateComponent()->ActionTblIds, std::vector{all});
}

TEST_F(FlowNodesTest, FollowUpStartsOnlyAfterGivenKindsOfEnd) {
    const int32_t next = DefineAs(7, Node("KeepRunningNode"));
    constexpr EInterruptType kNone = EInterruptType_None, kHit = EInterruptType_Physic, kForce = EInterruptType_Force,
                             kRepeat = EInterruptType_PassiveRepeated;
    // The context of the action has a position, but no targets.
    const std::string passesPosition = Format(R"("dataMask": {0})", ActionMask::Position);
    const std::string passesTargets = Format(R"("dataMask": {0})", ActionMask::Targets);
    // The node's settings, and the kinds of end after which the next action starts. `breakTriggerType` limits them to
    // hits (1) or forced stops (2).
    const std::pair<std::string, std::vector<EInterruptType>> cases[] = {
        {passesPosition, {kNone, kHit, kForce, kRepeat}},
        {R"("breakTrigger": false)", {kNone}},
        {R"("bOnlyBreak": true, "breakTriggerType": 1)", {kHit}},
        {R"("breakTriggerType": 2)", {kNone, kForce}},
        {passesTargets, {}}};
    std::vector<int32_t> actions;
    for (const auto& [settings, causes] : cases)
        actions.push_back(Define(Node("TriggerActionOnEndNode", R"("actionID": 7, )" + settings)));
    const int32_t onScene = Define(
        Node("TriggerActionOnEndNode", R"("actionID": 7, "immediate": true, "bScence": true, )" + passesPosition));
    Begin();
    GameEntity& actor = AddActor(1, ActorKind::Remote, {3, 0, 4});
    for (size_t i = 0; i < actions.size(); ++i) {
        std::vector<EInterruptType> found;
        for (const EInterruptType cause : {kNone, kHit, kForce, kRepeat}) {
            Start(actor, actions[i]);
            actor.actionV2Component()->RemoveAction(actions[i], cause);
            Step();
            if (Running(actor, next) == 1) found.push_back(cause);
            actor.actionV2Component()->RemoveAction(next, EInterruptType_None);
        }
        EXPECT_EQ(found, cases[i].second) << cases[i].first;
    }

    // With `bScence`, the next action starts on the scene entity, at the position of the actor. Each start creates
    // another instance.
    Start(actor, onScene);
    Start(actor, onScene);
    const auto trees = GetSceneComponent<ActionV2Component>()->GetActionBTDict();
    ASSERT_EQ(trees.size(), 2u);
    EXPECT_TRUE(trees[1]->actionContext.actionPosition == Vector3(3, 0, 4));
}

TEST_F(FlowNodesTest, NodesEndOnTime) {
    // The number of steps until the action has ended, and whether the actor still exists then. The action starts in the
    // first step, and each further step takes 67 ms.
    const std::tuple<std::string, int, bool> cases[] = {
        // A delay includes the first step.
        {R"({"class": "WaitUntil", "condition": )" + Node("DelayNode", R"("DelayTime": 140)") + "}", 3, true},
        // A duration must be exceeded. After the first step and 3 others, exactly 200 ms have passed, so the node ends
        // in the next one.
        {Node("KeepRunningNode", {}, 200), 5, true},
        // The duration of the skill is 100 ms (`skillDurationTime`).
        {R"({"class": "KeepRunningNode", "durationTime": 900, "useSkillDurationTime": true})", 3, true},
        // The actor isn't the local player.
        {R"({"class": "KeepRunningNode", "isLocalPlayer": true})", 1, true},
        // The first two nodes only do something on the server.
        {Of("Sequence",
            Node("SuicideNode") + "," + Node("RegisterBuffInterruptNode") + "," + Node("KeepRunningNode", {}, 1)),
         2, true},
        {Node("DestroyEntityNode"), 1, false},
        {Node("DestroyEntityNode", R"("delayExecuteTime": 140)"), 3, false},
        // The node's duration of 10 ms ends before the delay.
        {Node("DestroyEntityNode", R"("delayExecuteTime": 9000)", 10), 2, false},
        {Node("DestroyEntityOnEndNode", {}, 100), 3, false},
        // This tree is action 10, so it stops itself.
        {Of("Parallel", Node("KeepRunningNode") + "," + Node("CancelRunningActionNode", R"("actionID": 10)")), 1,
         true}};
    int32_t id = 0;
    for (const auto& [tree, steps, lives] : cases) DefineAs(++id, tree, {}, R"("skillDurationTime": [100])");
    Begin();
    // Run each tree twice, because the second run reuses the pooled tree of the first.
    int32_t actorIndex = 0;
    for (int run = 0; run < 2; ++run) {
        int32_t action = 0;
        for (const auto& [tree, steps, lives] : cases) {
            const EntityRef actor = &AddActor(++actorIndex, ActorKind::Remote);
            EXPECT_EQ(StepsOf(*actor, ++action), steps) << tree;
            EXPECT_EQ(bool(actor), lives) << tree;
        }
    }
}

TEST_F(FlowNodesTest, CancelStopsOnlyActionsRequestedBeforeIt) {
    const int32_t fire = DefineAs(1, Node("KeepRunningNode"));
    const int32_t cancelFire = DefineAs(2, Node("CancelRunningActionNode", R"("actionID": 1)"));
    // The actions that are requested in one step, and whether the actor fires afterwards.
    const std::pair<std::vector<int32_t>, bool> cases[] = {
        {{cancelFire}, false}, {{cancelFire, fire}, true}, {{fire, cancelFire}, false}};
    Begin();
    GameEntity& actor = AddActor(1, ActorKind::Remote);
    for (const bool firesAlready : {true, false}) {
        for (const auto& [queued, firesAfterwards] : cases) {
            if (firesAlready) Start(actor, fire);
            for (const int32_t action : queued) actor.actionV2Component()->Add(action);
            Step();
            EXPECT_EQ(Running(actor, fire), firesAfterwards ? 1 : 0) << queued.size() << queued.front();
            actor.actionV2Component()->RemoveAllAction(EInterruptType_None);
        }
    }
}

TEST_F(FlowNodesTest, DelayedCancelStopsActionStartedInSameStep) {
    const int32_t shield = DefineAs(1, Node("KeepRunningNode"));
    const int32_t timer = DefineAs(2, Of("Sequence", Node("KeepRunningNode", {}, 400) + "," +
                                                         Node("CancelRunningActionNode", R"("actionID": 1)")));
    Begin();
    GameEntity& actor = AddActor(1, ActorKind::Remote);
    for (const auto& order : {std::vector{shield, timer}, std::vector{timer, shield}}) {
        for (const int32_t action : order) actor.actionV2Component()->Add(action);
        StepFor(0.2f);
        EXPECT_EQ(Running(actor, shield), 1) << "the timer should wait for 0.4 s";
        StepFor(0.4f);
        EXPECT_EQ(Running(actor, shield), 0) << order.front();
    }
}

TEST_F(FlowNodesTest, DyingMonsterIsUncountedOnceHoweverItEnds) {
    const int32_t death = Define(Node("DestroyEntityOnEndNode", {}, 100));
    Begin();
    // `templateId3` is the action that removes a dead monster.
    const ActorInfosData row{.templateId3 = death};
    // Monsters that only exist on this client are numbered from 100,000.
    constexpr int32_t kMonster = 100'001;
    // Number of monsters that are playing their death action.
    const int32_t& dyingMonsters = GetSceneComponent<PVE2MonsterDataComponent>()->CurrentMonsterDeadAction;
    enum End { DestroyedBeforeAction, DestroyedDuringAction, ActionEnds };
    for (const End end : {DestroyedBeforeAction, DestroyedDuringAction, ActionEnds}) {
        const EntityRef monster = &AddActor(kMonster, ActorKind::Remote);
        monster->actorDataComponent()->profileData = &row;
        monster->actionV2Component()->BeginMonsterDeadAction();
        if (end != DestroyedBeforeAction) Start(*monster, death);
        EXPECT_EQ(dyingMonsters, 1) << end;
        if (end == ActionEnds) StepFor(0.35f);
        else monster->Destroy();
        EXPECT_FALSE(monster) << end;
        EXPECT_EQ(dyingMonsters, 0) << end;
    }
}

TEST_F(FlowNodesTest, StateNodesRevertAsConfigured) {
    // The changes while the node runs, and those that remain after its end. "states" is a bit mask: the nodes add 256
    // (`State::Immune`) to the 1 of a new actor. The "move type" 4 (`inputDirType`) forbids to move.
    const std::tuple<int32_t, ActorKind, ActorState, ActorState> cases[] = {
        {Define(Node("SetActorStateNode", R"("state": 256)", 200)), ActorKind::Remote, {{"states", "257"}}, {}},
        {Define(Node("SetActorStateNode", R"("state": 256, "isRevert": false)", 200)),
         ActorKind::Remote,
         {{"states", "257"}},
         {{"states", "257"}}},
        {Define(Node("SetSkillLockStateNode", R"("autoRevert_lock": true)", 200)),
         ActorKind::Bot,
         {{"expendable skill locked", "1"}},
         {}},
        {Define(Node("DisableAILogicNode", {}, 200)), ActorKind::Bot, {{"thinks", "0"}, {"walks", "0"}}, {}},
        // When this node ends, it intentionally sets the opposite of `bMoveable` instead of the old value.
        {Define(Node("LocalControllerNode", {}, 200)), ActorKind::Bot, {{"moveable", "0"}}, {}},
        {Define(Node("LocalControllerNode", R"("bMoveable": true)", 200)), ActorKind::Bot, {}, {{"moveable", "0"}}},
        {Define(Node("InterruptRegistNode", Format(R"("physicsHitType": {0})", EPhysicsHitType_ShieldBreak), 200)),
         ActorKind::Remote,
         {{"interrupts", "1"}},
         {}},
        {Define(Of("Sequence",
                   Node("SetActiveActionIDNode", R"("inputDirType": 4)") + "," + Node("ExitSkillSimNode", {}, 200))),
         ActorKind::Local,
         {{"move type", "4"}},
         {}}};
    Begin();
    for (const auto& [action, who, changes, lasting] : cases) ExpectChangesUntilEnd(action, who, changes, lasting);
}

TEST_F(FlowNodesTest, ObstaclesInterruptRemoteActor) {
    const auto endedBy = [this](EPhysicsHitType hit) {
        return Define(Node("InterruptRegistNode", Format(R"("physicsHitType": {0})", hit)));
    };
    const int32_t untilWall = endedBy(EPhysicsHitType_Horizontal);
    const int32_t untilGround = endedBy(EPhysicsHitType_VerticalBottom);
    Begin();
    GameEntity& actor = AddActor(1, ActorKind::Remote);
    actor.stateComponent()->AddState(State::OnGrounded);
    actor.actionV2Component()->Add(untilGround);
    Start(actor, untilWall);
    Step(3);
    EXPECT_EQ(Running(actor, untilWall), 1);
    EXPECT_EQ(Running(actor, untilGround), 1) << "the actor should have to leave the ground first";

    // The actor jumps. There is no floor that it could touch in the air. The front of the wall is 1 m away, which is
    // how far the node looks ahead.
    actor.stateComponent()->RemoveState(State::OnGrounded);
    AddWall({0, 1, 1.5f});
    Step(2);
    EXPECT_EQ(Running(actor, untilWall), 0) << "the actor is close to the wall";
    EXPECT_EQ(Running(actor, untilGround), 1) << "the actor is in the air";
    actor.stateComponent()->AddState(State::OnGrounded);
    Step(2);
    EXPECT_EQ(Running(actor, untilGround), 0) << "the actor has landed";
}

TEST_F(FlowNodesTest, RepeatingNodeUsesSkillLevelOfItsActor) {
    constexpr int32_t kSkill = 5;
    BuffInfosData skill{.tblId = kSkill};
    // One text per level: search radius | seconds per cycle | number of bullets | explosion radius.
    skill.buff_params.Make().strlist = {"9|0.3|2|4", "9|0.1|3|4"};
    AddTable(BuffInfos{.infos = {skill}});
    const auto repeat = [this](int32_t skillId, const std::string& child) {
        return Define(Of("PassiveRepeatedRegistNode", child, Format(R"("skillId": {0}, )", skillId)));
    };
    // Each time the child is interrupted, it starts action 7, which sends a request.
    DefineAs(7, Node("TriggerNode"));
    const std::string child = Node("TriggerActionOnEndNode", R"("actionID": 7, "bOnlyBreak": true)");
    const int32_t passive = repeat(kSkill, child);
    const int32_t withFinishedChild = repeat(kSkill, Node("SuicideNode"));
    const int32_t withoutRow = repeat(kSkill + 1, child);
    Begin();
    auto& sent = Listen<C2BattleActionReq>(MSGID_C2BATTLE_ACTION_REQ);

    // Level 9 uses the last text, level 0 the first. Cycles are rounded up to whole steps: 0.1 s to 2, and 0.3 s to 5.
    for (const auto& [level, bullets, stepsPerCycle] : {std::tuple{9, 3, 2}, {0, 2, 5}}) {
        sent.clear();
        GameEntity& actor = AddActor(level + 1, ActorKind::Bot);
        constexpr int64_t kNeverEnds = -1;
        actor.buffComponent()->AddBuff(kSkill, kNeverEnds, /*inflictionIndex=*/ActorIndex(actor), level);
        Start(actor, passive);
        const Blackboard& blackboard = *actor.actionV2Component()->GetActionBTDict().front()->GetBlackboard();
        EXPECT_EQ(blackboard.Get<int>("FireCnt"), 0);
        EXPECT_EQ(blackboard.Get<int>("BulletCount"), bullets);
        EXPECT_EQ(blackboard.Get<float>("SearchTargetRadius"), 9);

        constexpr int kSteps = 21;
        Step(kSteps);
        const int cycles = kSteps / stepsPerCycle;
        EXPECT_EQ(blackboard.Get<int>("FireCnt"), cycles);
        EXPECT_EQ(std::ssize(sent), cycles) << "each cycle should interrupt the child";
        EXPECT_EQ(StepsOf(actor, withFinishedChild), kMaxSteps) << "the node should wait for the next cycle";
        EXPECT_EQ(StepsOf(actor, withoutRow), 1) << "without a buff, the node should fail";
        actor.Destroy();
    }
}

TEST_F(FlowNodesTest, ConditionsCheckTheirActor) {
    // Each case consists of a condition node, its settings, and the actors for which the condition is true. The player
    // stands at a wall. Each of the two actors is the source (`srcIndex`) of the other one's action.
    enum TrueFor : int32_t { Nobody = 0, Player = 1, Enemy = 2, Both = 3 };
    const std::tuple<const char*, const char*, TrueFor> cases[] = {
        {"LocalControllerConditionNode", "", Player},
        {"OnGroundConditionNode", "", Enemy},
        {"ActorStateConditionNode", R"("states": 64, "state2": 32)", Nobody},
        {"ActorStateConditionNode", R"("states": 64, "state2": 32, "isUseStates2": true)", Enemy},
        {"SkillActionIdConditionNode", "", Player},
        {"BuffLayerConditionNode", R"("buffLayer": 2)", Enemy},
        {"ContainBuffIdConditionNode", R"("iCheckBuffId": 4)", Both},
        {"ScoreChangeConditionNode", R"("greater": 10, "less": 20)", Player},
        {"CheckTargetDisConditionNode", R"("distance": 4)", Enemy},
        {"PlayerAvatarIdJudgeConditionNode", R"("type": "Hero")", Player},
        {"PersonalTypeConditionNode", R"("personalId": 8, "isKiller": true)", Enemy},
        {"CampJudgeConditionNode", R"("type": 1)", Player},
        {"CampJudgeConditionNode", R"("type": 2)", Enemy},
        {"CampJudgeConditionNode", R"("type": 3)", Nobody},
        {"CampJudgeConditionNode", R"("type": 4)", Both},
        {"CampJudgeConditionNode", R"("type": 5)", Enemy},
        {"WeaponCoolDownConditionNode", "", Enemy},
        {"WeaponSkinIdConditionNode", R"("weaponSkinId": 31, "srcType": 2)", Enemy},
        {"WeaponSkinIdConditionNode", R"("weaponSkinId": 31, "srcType": 1)", Nobody},
        {"WeaponStarLvConditionNode", R"("weaponStarLv": 3)", Player},
        {"WeaponTypeConditionNode", R"("weaponType": 3)", Player},
        {"QualityConditionNode", R"("quality": 2)", Both},
        {"QualityConditionNode", R"("quality": 4)", Nobody},
        {"StandOnInkConditionNode", R"("nChannel": 1, "bUseActorStatus": true)", Player},
        {"StandOnInkConditionNode", "", Nobody},
        {"HitWallConditionNode", "", Player},
        {"HitWallConditionNode", R"("wall": false, "radius": 6)", Both},
        {"HitWallConditionNode", R"("wall": false, "radius": 2)", Nobody},
        {"ExoskeletonConditionNode", "", Nobody}};
    int32_t id = 0;
    for (const auto& [name, fields, trueFor] : cases)
        DefineAs(++id, Of("Sequence", Node(name, fields) + "," + Node("KeepRunningNode")));
    Begin();
    GameEntity &player = AddActor(1), &enemy = AddActor(2, ActorKind::Remote, {4, 0, 0});
    AddWall({0, 1, 1.2f});
    const ActorInfosData hero{.avatarId = "Hero"};
    const WeaponInfosData rifle{.type = EWeaponType_Rifle};
    ActorDataComponent& data = *player.actorDataComponent();
    data.Camp = 0;
    data.profileData = &hero;
    data.score = 10;
    data.currentInkChannel = 1;
    data.SetActorPersonlityIdByType(12, 8);
    player.initialWeaponComponent()->skinId = 31;
    player.initialWeaponComponent()->starLv = 3;
    player.initialWeaponComponent()->weaponInfosData = &rifle;
    player.weaponComponent()->fireRate = 100;
    enemy.actorDataComponent()->score = 20;
    enemy.stateComponent()->AddState(State::OnGrounded);
    id = 0;
    for (const auto& [name, fields, trueFor] : cases) {
        ++id;
        int found = Nobody;
        for (GameEntity* actor : {&player, &enemy}) {
            Start(*actor, id, [&](ActionRequestData& request) {
                request.srcIndex = 3 - ActorIndex(*actor);
                request.buffLayer = ActorIndex(*actor);
                request.dataMask = ActionMask::Position;
                request.actionData.position = {0, 5, 0};
            });
            if (Running(*actor, id) == 1) found += actor == &player ? Player : Enemy;
        }
        EXPECT_EQ(found, trueFor) << name << " " << fields;
    }
}

TEST_F(FlowNodesTest, ServerNodesAreExported) {
    // A `nodeTarget` of 0 stands for nodes that run on both sides, and 1 for those that only run on the server. Only
    // the `KeepRunningNode` has neither: it runs on the client.
    std::string error;
    TreeGraph graph;
    FieldContext context;
    graph.Read(Json::Parse(R"({"root": {"class": "Sequence", "children": [{"class": "KeepRunningNode"},
        {"class": "AddBuffNode", "durationTime": 30, "useSkillDurationTime": true, "attribute": {"buffID": 7, "level": 2}},
        {"class": "PushNode", "nodeTarget": 0, "attribute": {"direction": [1, 2, 3]}},
        {"class": "PVE2NormalBulletShootNode", "nodeTarget": 0, "attribute": {"eTargetSearchType": "STT_RandomCircle"}},
        {"class": "DelayNode", "nodeTarget": 1}]}})",
                           error)
                   .value(),
               context);
    const BehaviourTree tree(graph);

    // Export all nodes that the server runs, then read the result.
    NodeV2TreeData exported{.actionID = 4};
    exported.configExportData.FillActionConfigData(
        {.skillDurationTime = {100}, .skillParams = {"a"}, .skillBuffList = {"b"}, .skillOtherBuffList = {"c"}});
    for (const ActionNodeBase* node : ActionNodesOf(tree)) {
        if (ActionExportData data; node->FillActionExportData(data)) exported.rootNode.children.push_back(data);
    }
    const NodeV2TreeData read =
        ReadRecord<NodeV2Datas>(PrintRecord(NodeV2Datas{{exported}}), "export").value().nodeDatas.at(0);
    const auto& nodes = read.rootNode.children;
    ASSERT_EQ(nodes.size(), 4u);
    EXPECT_TRUE(nodes[0].actionType == EActionNodeType_AddBuffNode && nodes[0].durationTime == 30 &&
                nodes[0].useSkillDurationTime);
    EXPECT_TRUE(Json::Parse(nodes[0].bodyStr, error) ==
                Json::Parse(R"({"buffID": 7, "addType": 1, "level": 2})", error))
        << "fields with default values should be exported, too";
    EXPECT_THAT(nodes[1].bodyStr, ::testing::HasSubstr(R"("z": 3)"));
    EXPECT_THAT(nodes[2].bodyStr, ::testing::HasSubstr(R"("eTargetSearchType": 2)"));
    EXPECT_EQ(read.configExportData.skillOtherBuffList, std::vector<std::string>{"c"});

    // Names of the nodes in the editor.
    EXPECT_EQ(tree.GetAllNodes()[1]->GetTask()->Info(), "KeepRunningNode");
    EXPECT_EQ(tree.GetAllNodes()[2]->GetTask()->Info(), "角色添加2级Buff7");
}

}  // namespace Quillory
