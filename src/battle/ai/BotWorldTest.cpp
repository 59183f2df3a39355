#include "battle/AISwitchComponent.h"
#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/ai/AIInputComponent.h"
#include "battle/ai/AIInputSystem.h"
#include "battle/ai/AIJobHelperCheckEnemy.h"
#include "battle/ai/AIUtilities.h"
#include "battle/ai/AgentLinkMover.h"
#include "battle/ai/testing/BotTest.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/facing/ForwardComponent.h"
#include "engine/navigation/Navigation.h"
#include "engine/navigation/NavigationBake.h"

namespace Quillory {

using namespace PbProtocol;

class BotWorldTest : public BotTest {
protected:
    /// The action with which actors jump.
    static constexpr int32_t kJump = 29;

    static void SendTo(const GameEntity& bot, const Vector3& goal) {
        ContextOf(bot).navigationType = NavigationType::Area;
        ContextOf(bot).destination = goal;
    }

    const int32_t walker = AddRow(R"({"class": "SeekTarget", "eSeekType": 2})");
};

TEST_F(BotWorldTest, BotsCreatedTogetherSpreadOverLanes) {
    // Four lanes along the x axis, each 20 m wide. The first begins at z = -40.
    for (int lane = 0; lane < 4; ++lane) {
        auto& area = SceneObject::Create("Lane").AddComponent<NavigationArea>();
        area.area = Format("DynamicArea{0}", lane + 1);
        area.center = {0, 0, -30.0f + 20.0f * lane};
        area.size = {10, 4, 20};
    }
    Open();
    std::vector<ActorInfo> records;
    for (int32_t index = 1; index <= 4; ++index) records.push_back(BotRecord(index, walker, 1, {-15, 0, 1}));
    Send(records);
    Step();
    for (int32_t index = 1; index <= 4; ++index) SendTo(*Find(index), {15, 0, 1});

    std::map<int32_t, int> lanes;
    ASSERT_TRUE(StepUntil([&] {
        for (int32_t index = 1; index <= 4; ++index) {
            const Vector3 position = PositionOf(*Find(index));
            // Bots walk exactly along the edge of their lane. Scale the position a little, so that the result is
            // clearly inside the lane.
            if (position.x > 0) lanes.emplace(index, static_cast<int>(std::floor((position.z * 1.1f + 40) / 20)));
        }
        return lanes.size() == 4;
    }));
    EXPECT_EQ(lanes[1], 0);
    EXPECT_EQ(lanes[3], 2);
    EXPECT_EQ(lanes[4], 3);
    EXPECT_EQ(Find(2)->agentComponent()->agent->GetAreaCost(Navigation::AreaFromName("DynamicArea2")), 1);

    // A bot that chooses a random lane never draws the same lane twice in a row.
    AgentComponent& bot = *AddBot(5, kIdle, 9, {}).agentComponent();
    for (int last = 0, draw = 0; draw < 20; ++draw) {
        bot.SetNavAreaCost(AgentComponent::kRandomLane);
        int lane = 0;
        while (bot.agent->GetAreaCost(Navigation::AreaFromName(Format("DynamicArea{0}", lane + 1))) != 1) ++lane;
        EXPECT_NE(lane, std::exchange(last, lane));
    }
}

TEST_F(BotWorldTest, BotCrossesLinksWithEachMethod) {
    const int32_t patrol = AddRow(
        R"({"class": "Sequence", "children": [{"class": "SearchGoalV2"}, {"class": "SeekTarget", "eSeekType": 2}]})");
    content.Add("MapInfos/Harbour_areas", "data",
                R"({"_infos": [{"_pos": [52, 0, 0], "_size": [1, 1, 1], "_camp": 2, "_isGoal": true}]})");
    AddBox({50, -0.5f, 0}, {12, 1, 12});
    auto& link = SceneObject::Create("Link").AddComponent<NavigationLink>();
    link.start = {39, 0, 0};
    link.end = {45, 0, 0};  // Bots walk at 5 m/s, which takes 1.2 s for these 6 m.
    Open();
    using enum OffMeshLinkMoveMethod;
    int32_t index = 0;
    // The expected maximum height, and the time on the link.
    for (const auto& [method, height, seconds] :
         {std::tuple{Parabola, 0.8f, 1.0f}, {Curve, 2.0f, 0.5f}, {NormalSpeed, 0.0f, 1.2f}, {Teleport, 0.0f, 0.0f}}) {
        SCOPED_TRACE(++index);
        const GameEntity& bot = AddBot(index, patrol, 1, {35, 0, 0});
        AgentLinkMover& mover = *bot.agentComponent()->agent->GetComponent<AgentLinkMover>();
        mover.m_Method = method;
        mover.m_Curve = {{0, 0}, {0.5f, 2}, {1, 0}};
        float highest = 0, onLink = 0;
        ASSERT_TRUE(StepUntil([&] {
            highest = std::max(highest, PositionOf(bot).y);
            if (bot.agentComponent()->IsOnOffMeshLink()) {
                // The bot's tree must not be ticked while the bot is on the link. If it were, it would reset the
                // navigation type.
                EXPECT_TRUE(onLink == 0 || ContextOf(bot).navigationType == NavigationType::Weapon);
                ContextOf(bot).navigationType = NavigationType::Weapon;
                onLink += 1.0f / 15;
            }
            return PositionOf(bot).x > 51;
        }));
        EXPECT_NEAR(highest, height, 0.15f);
        EXPECT_NEAR(onLink, seconds, 0.15f);
    }
}

TEST_F(BotWorldTest, TreeRunsOnlyIfEnabledAndBotIsAlive) {
    const int32_t forgets = AddRow(R"({"class": "ClearNavTarget"})");
    Open();
    GameEntity& bot = AddBot(1, forgets, 1, {1, 0, 1});
    const auto thinks = [&] {
        SendTo(bot, {});
        Step();
        return ContextOf(bot).navigationType == NavigationType::None;
    };
    EXPECT_TRUE(thinks());
    bool& on = battle->aIModule().GetSingleEntity().aiSwtichComponent()->Switch;
    on = false;
    EXPECT_FALSE(thinks());
    on = true;
    bot.stateComponent()->AddState(State::Dead);
    EXPECT_FALSE(thinks());
    bot.stateComponent()->RemoveState(State::Dead);
    EXPECT_TRUE(thinks());

    // Start another battle. The new bot uses the same tree and model, which were returned to their pools.
    Open();
    GameEntity& next = AddBot(1, forgets, 1, {1, 0, 1});
    EXPECT_EQ(next.transformComponent()->GetRoot()->Object().GetComponents<NavMeshAgent>().size(), 1u);
    SendTo(next, {});
    Step();
    EXPECT_EQ(ContextOf(next).navigationType, NavigationType::None);
}

TEST_F(BotWorldTest, TreeTicksEquallyOftenAtEveryFrameRate) {
    const int32_t forgets = AddRow(R"({"class": "ClearNavTarget"})");
    Open();
    const GameEntity& bot = AddBot(1, forgets, 1, {1, 0, 1});
    for (const int rate : {30, 60, 144}) {
        int ticks = 0;
        for (int frame = 0; frame < 2 * rate; ++frame) {
            SendTo(bot, {});
            RunFrames(1, 1.0f / static_cast<float>(rate));
            ticks += ContextOf(bot).navigationType == NavigationType::None;
        }
        EXPECT_NEAR(ticks, 60, 2) << rate;
    }
}

TEST_F(BotWorldTest, MissingRowOrTreeIsReported) {
    botRows.infos.Add() = {.tblId = 50, .btroot = 50};
    Open();
    AddBot(1, 49, 1, {1, 0, 1});
    Step(3);
    EXPECT_THAT(TakeErrors(), ::testing::ElementsAre("AgentId = 49 is NULL!!! , ActorId = 1"));
    AddBot(2, 50, 1, {1, 0, 1});
    EXPECT_THAT(TakeErrors(), ::testing::Contains("create AI BT error! id: 50"));
    for (const int32_t index : {1, 2}) {
        Find(index)->Destroy();
        EXPECT_FALSE(battle->aIModule().FindEntity(index));
    }
}

TEST_F(BotWorldTest, BotRemembersAttackerUnlessItsTargetIsNearer) {
    Open();
    const GameEntity& bot = AddBot(1, kIdle, 1, {0, 0, 1});
    ContextOf(bot).target = &AddActorWithoutAI(2, 2, {10, 0, 1});
    AddActorWithoutAI(3, 2, {-10.5f, 0, 1});
    AddActorWithoutAI(4, 2, {-9.5f, 0, 1});
    Hurt(3, 1);     // Farther away than the target.
    Hurt(4, 1, 0);  // No damage.
    Hurt(99, 1);    // There is no actor 99.
    Hurt(1, 1);     // The poison counts as self-inflicted damage.
    EXPECT_EQ(ContextOf(bot).attackIndex, -1);
    Hurt(4, 1);
    EXPECT_EQ(ContextOf(bot).attackIndex, 4);
    Step(6);
    EXPECT_EQ(BoardOf(bot).Get<GameEntity>("TempTargetEntity"), Find(4));
}

TEST_F(BotWorldTest, ComponentsDependOnWhoControlsActor) {
    constexpr int32_t kBall = 9, kCrowdMonster = 60, kNoBot = 0;
    actorRows.infos.Add() = {.tblId = kBall,
                             .actor_type = EActorType_FootBall,
                             .model_path = "Test/Logic",
                             .renderModel_path = "Test/Thing"};
    botRows.infos.Add() = {.tblId = kCrowdMonster};  // Without a behaviour tree.
    struct Case {
        int32_t mode;
        /// Rows in the tables ActorInfos and AIInfos.
        int32_t actor, row;
        /// ID of the player whose client controls the actor.
        int64_t controller;
        bool isControllerAI, isNewSyncMode;
        /// The components of the actor, out of those that depend on the other values.
        std::vector<int> components;
    };
    const int local = IndexOf<LocalControlComponent>, sends = IndexOf<PhysicSyncSendComponent>,
              agent = IndexOf<AgentComponent>, reckoned = IndexOf<PhysicSyncReciveComponent>,
              snapshots = IndexOf<NetPlayerSnapshotsComponent>, direct = IndexOf<DirectSyncObjectStateComponent>,
              crowd = IndexOf<AIMassAgentComponent>;
    constexpr int32_t kTeams = EGameModeType_KillEvent, kParkour = EGameModeType_Parkour, kMonsters = EGameModeType_PVE,
                      kFootball = EGameModeType_FootBall;
    const Case cases[] = {
        {kTeams, kHero, kIdle, kPlayerId, true, true, {local, sends, agent}},
        {kTeams, kHero, kIdle, kOtherClient, true, true, {reckoned}},
        {kTeams, kHero, kIdle, kOtherClient, true, false, {reckoned}},
        {kParkour, kHero, kIdle, kPlayerId, true, true, {local, sends}},
        {kMonsters, kImp, kCrowdMonster, kPlayerId, true, true, {local, crowd}},
        {kMonsters, kImp, kIdle, kPlayerId, true, true, {local, sends, agent}},
        {kTeams, kDrone, kNoBot, kPlayerId, false, true, {local, sends}},
        {kFootball, kBall, kNoBot, kPlayerId, true, true, {local, sends}},
        {kFootball, kBall, kNoBot, kPlayerId, false, true, {local, direct}},
        {kFootball, kBall, kNoBot, kOtherClient, true, true, {reckoned}},
        {kFootball, kBall, kNoBot, kOtherClient, false, true, {snapshots}},
        {kFootball, kBall, kNoBot, kOtherClient, false, false, {reckoned}},
    };
    for (const Case& testCase : cases) {
        SCOPED_TRACE(&testCase - cases);
        Open(testCase.mode);
        SetNewSyncMode(testCase.isNewSyncMode);
        ActorInfo record = Record(5, testCase.actor, 1);
        record.actorBaseData.Make().agentId = testCase.row;
        // Send three messages about the client that controls the actor: one with a different client, and two with the
        // expected one. The last message should change nothing.
        const int64_t other = testCase.controller == kPlayerId ? kOtherClient : kPlayerId;
        for (const int64_t controller : {other, testCase.controller, testCase.controller}) {
            record.agentData.Make() = {.controlId = controller, .controllerIsAI = testCase.isControllerAI};
            Send({record});
        }
        for (const int component : {local, sends, agent, reckoned, snapshots, direct, crowd}) {
            const bool isExpected = std::ranges::count(testCase.components, component) == 1;
            EXPECT_EQ(Find(5)->HasComponent(component), isExpected) << component;
        }
        EXPECT_EQ(battle->aIModule().FindEntity(5) != nullptr, Find(5)->HasComponent(agent));
    }
}

TEST_F(BotWorldTest, ParkourRunnerDodgesBarrierAndJumpsAtWall) {
    constexpr int32_t kTouchWall = 235;
    DefineAs(kJump, R"({"class": "KeepRunningNode", "durationTime": 600000})");
    DefineAs(kTouchWall, R"({"class": "KeepRunningNode", "durationTime": 100})");
    AddBox({-18.5f, 1, 0}, {0.5f, 2, 1.6f});  // A barrier, narrow enough to run around it.
    AddBox({0, 1, 0}, {0.5f, 2, 60});         // A wall across the whole track.
    Open(EGameModeType_Parkour);
    const GameEntity& runner = AddBot(1, kIdle, 1, {-30, 0, 0});
    runner.forwardComponent()->SetEulerAngle({0, 90, 0});  // The runner faces both obstacles.
    ASSERT_TRUE(StepUntil([&] { return PositionOf(runner).x > -19; }));
    EXPECT_GT(std::abs(PositionOf(runner).z), 0.8f) << "should run around the barrier";
    EXPECT_EQ(Running(runner, kJump), 0);
    ASSERT_TRUE(StepUntil([&] { return Running(runner, kJump) == 1; }));
    EXPECT_NEAR(PositionOf(runner).x, -1.6f, 1.8f) << "should jump in front of the wall";
}

TEST_F(BotWorldTest, AutoBattleMovesAwayFromNearEnemy) {
    DefineAs(kJump, R"({"class": "KeepRunningNode", "durationTime": 600000})");
    Open();
    GameEntity& player = SpawnPlayer();
    GameEntity& enemy = AddActorWithoutAI(2, 1, {1, 0, -6});
    SetAutoBattle(true);
    // The enemy is behind the player, so the simulated joystick is pushed forward.
    AIInputComponent& stick = *player.aiInputComponent();
    stick.nearestEnemy = &enemy;
    ASSERT_TRUE(StepUntil([&] { return stick.tmpDir != Vector3(); }, 1));
    EXPECT_NEAR(stick.tmpDir.z, 1, 0.01f);

    // If the joystick is pushed forward, `DoSkill` makes the player jump.
    stick.tmpDir.z = 1;
    AIInputSystem::DoSkill(player);
    enemy.stateComponent()->AddState(State::Dead);
    Step(6);
    EXPECT_EQ(Running(player, kJump), 1);
    EXPECT_EQ(stick.tmpDir.z, 0);
    EXPECT_NEAR(AIInputSystem::GetAngle(Vector3::Forward(), Vector3::Right()), -90, 0.01f);
}

TEST_F(BotWorldTest, JobFindsNearestEnemyInSector) {
    Open();
    // The search starts at the origin, for camp 1, in a sector along the z axis.
    AddActorWithoutAI(1, 1, {0, 0, 1});   // A teammate.
    AddActorWithoutAI(2, 2, {0, 0, -2});  // Outside the sector.
    AddActorWithoutAI(3, 2, {0, 0, 3}).stateComponent()->AddState(State::Invisible);
    GameEntity& revived = AddActorWithoutAI(4, 2, {0, 0, 4});
    AddActorWithoutAI(5, 0, {3, 0, 4});  // 5 m away.
    AddActorWithoutAI(6, 2, {-3, 0, 4});
    AIJobHelperCheckEnemy helper;
    helper.Create();
    const auto search = [&](float range) {
        helper.FillJobData(battle->world().GetGroup(Matcher::AllOf<ActorDataComponent>()), 0);
        helper.CreateFindEnemyJob(/*camp=*/1, Vector3::Forward(), /*position=*/{}, /*angle=*/90, range,
                                  AIJobHelperCheckEnemy::SearchType::Enemy);
        EXPECT_FALSE(helper.GetNeareastEntity()) << "the result comes in a later tick";
        Step();
        return helper.GetNeareastEntity();
    };
    revived.stateComponent()->AddState(State::Dead);
    EXPECT_EQ(search(20), Find(5)) << "of two equally near enemies, should find the first";
    EXPECT_EQ(search(4.9f), nullptr);
    revived.stateComponent()->RemoveState(State::Dead);
    EXPECT_EQ(search(20), &revived);
    EXPECT_FALSE(helper.GetNeareastEntity(kImp)) << "the result isn't an imp";

    // Add more entities than the job can search.
    for (int32_t index = 10; index < 1011; ++index) AddItem(index, 1, {});
    EXPECT_EQ(search(20), &revived);
    EXPECT_THAT(TakeErrors(), ::testing::ElementsAre("JobCheckEnemy Buffer Overrun!!"));
}

TEST_F(BotWorldTest, ChoosesPositionsOnNavigationMesh) {
    using namespace AIUtilities;
    AddBox({0, 1, 8}, {4, 2, 0.5f});
    Open();
    GameEntity& bot = AddBot(1, kIdle, 1, {0, 0, 1});

    // The bot wants to keep a distance of 5 m from its target. The wall is between them.
    AIInfosData row = botRows.infos[0];
    EXPECT_LT(Distance(GetNextPostion({0, 0, 10}, {0, 0, 0}, row, false), {0, 0, 5}), 0.01f)
        << "should take cover behind the wall";
    EXPECT_NEAR(std::abs(GetNextPostion({0, 0, 10}, {0, 0, 0}, row, true).x), 5, 0.01f)
        << "should stand beside the wall, with a clear line";
    row.keepDistance = 0;
    EXPECT_EQ(GetNextPostion({0, 0, 10}, {}, row, true), (Vector3{0, 0, 10}));

    // Tries the distances 20, 16, 12 and 8. The floor ends at x = 40.
    Vector3 position;
    EXPECT_TRUE(SamplePostionInNavMeshMaxDistance({30, 0, 0}, {2, 0, 0}, /*maxDistance=*/20, /*range=*/2, position));
    EXPECT_NEAR(position.x, 38, 0.01f);
    EXPECT_FALSE(SamplePostionInNavMeshMaxDistance({30, 0, 0}, {1, 0, 0}, 20, 0, position));
    EXPECT_TRUE(AiRandomPosition({0, 0, 2}, /*range=*/1, /*minDistance=*/6, &bot, position));
    EXPECT_NEAR(position.z, 7, 0.5f) << "should be 6 m away from the bot, which is at z = 1";

    // Only bots that dribble a football check the whole path, which leaves the floor. Others check the next 5 m.
    EXPECT_TRUE(CalculateNextPath(bot.agentComponent()->agent.Get(), {500, 0, 0}, /*isDribbleFootBall=*/false));
    EXPECT_FALSE(CalculateNextPath(bot.agentComponent()->agent.Get(), {500, 0, 0}, /*isDribbleFootBall=*/true));

    // The target is behind the bot. It is lost if the bot only sees a sector of 90 degrees.
    const AIEntity& aiEntity = *battle->aIModule().FindEntity(1);
    ContextOf(bot).Pursue(&AddActorWithoutAI(2, 2, {0, 0, -5}), NavigationType::Enemy);
    ResetTargetState(aiEntity, bot, /*angle=*/360, /*range=*/10, /*discard=*/true);
    EXPECT_TRUE(ContextOf(bot).target);
    ResetTargetState(aiEntity, bot, /*angle=*/90, /*range=*/10, /*discard=*/false);
    EXPECT_TRUE(!ContextOf(bot).target && ContextOf(bot).navigateTarget) << "should still walk to the lost target";
    ResetTargetState(aiEntity, bot, /*angle=*/90, /*range=*/10, /*discard=*/false);
    EXPECT_EQ(ContextOf(bot).navigationType, NavigationType::None);
}

}  // namespace Quillory
