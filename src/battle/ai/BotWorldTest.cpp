#include "battle/AISwitchComponent.h"
#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/TimeManager.h"
#include "battle/actors/life/InitialPositionComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/ai/AIInputComponent.h"
#include "battle/ai/AIInputSystem.h"
#include "battle/ai/AIJobHelperCheckEnemy.h"
#include "battle/ai/AIUtilities.h"
#include "battle/ai/AgentLinkMover.h"
#include "battle/ai/testing/BotTest.h"
#include "battle/movement/LocalControlComponent.h"
#include "battle/movement/RigibodyComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/VelocityComponent.h"
#include "battle/movement/facing/ForwardComponent.h"
#include "engine/math/Random.h"
#include "engine/navigation/Navigation.h"
#include "engine/navigation/NavigationBake.h"
#include "engine/time/Time.h"

namespace Quillory {

using namespace PbProtocol;
using ::testing::ElementsAre;

class BotWorldTest : public BotTest {
protected:
    /// The action with which actors jump.
    static constexpr int32_t kJump = 29;

    static void SendTo(const GameEntity& bot, const Vector3& goal) {
        ContextOf(bot).navigationType = NavigationType::Area;
        ContextOf(bot).destination = goal;
    }

    /// Divides the map into four lanes along the x axis.
    static void AddLanes() {
        for (int lane = 0; lane < 4; ++lane) {
            auto& area = SceneObject::Create("Lane").AddComponent<NavigationArea>();
            area.area = Format("DynamicArea{0}", lane + 1);
            area.center = {0, 0, kFirstLaneStart + kLaneWidth * (static_cast<float>(lane) + 0.5f)};
            area.size = {10, 4, kLaneWidth};
        }
    }
    /// Returns the number of the lane in which a bot walks.
    static int LaneAt(const Vector3& position) {
        // Bots take the shortest way through their lane, exactly along its edge. Scale the position a little, so that
        // the result is clearly inside the lane.
        return static_cast<int>(std::floor((position.z * 1.1f - kFirstLaneStart) / kLaneWidth));
    }
    /// Returns whether the bot prefers this lane to all others. Its own lane has the lowest cost.
    static bool Prefers(const GameEntity& bot, int lane) {
        return bot.agentComponent()->agent->GetAreaCost(Navigation::AreaFromName(Format("DynamicArea{0}", lane + 1))) ==
               1;
    }

    /// Opens a battle in which the goal of the bots is on another floor, behind a gap. A link leads across the gap.
    void OpenWithLinkToGoal() {
        content.Add("MapInfos/Harbour_areas", "data",
                    R"({"_infos": [{"_pos": [52, 0, 0], "_size": [1, 1, 1], "_camp": 2, "_isGoal": true}]})");
        AddBox({50, -0.5f, 0}, {12, 1, 12});
        auto& link = SceneObject::Create("Link").AddComponent<NavigationLink>();
        link.start = {39, 0, 0};
        link.end = {45, 0, 0};
        Open();
    }
    struct Crossing {
        float maxHeight = 0;
        /// The time that the bot was on the link.
        float seconds = 0;
    };
    /// Lets a new bot walk to the goal, across the link.
    Crossing CrossLink(OffMeshLinkMoveMethod method) {
        const GameEntity& bot = AddBot({.index = ++mLastCrossing, .row = patrol, .position = {35, 0, 0}});
        AgentLinkMover& mover = *bot.agentComponent()->agent->GetComponent<AgentLinkMover>();
        mover.m_Method = method;
        // Only used for the method `Curve`: 2 m high in the middle.
        mover.m_Curve = {{0, 0}, {0.5f, 2}, {1, 0}};
        Crossing crossing;
        EXPECT_TRUE(StepUntil([&] {
            crossing.maxHeight = std::max(crossing.maxHeight, PositionOf(bot).y);
            if (bot.agentComponent()->IsOnOffMeshLink()) {
                // The bot's tree must not be ticked while the bot is on the link. If it were, it would reset the
                // navigation type.
                EXPECT_TRUE(crossing.seconds == 0 || ContextOf(bot).navigationType == NavigationType::Weapon);
                ContextOf(bot).navigationType = NavigationType::Weapon;
                crossing.seconds += Time::FixedDeltaTime();
            }
            return PositionOf(bot).x > 51;
        }));
        return crossing;
    }

    /// Returns whether the tree of a bot in row `clearsGoal` runs in the next step. The tree only clears the bot's
    /// goal. So if a new goal disappears, the tree has run.
    bool TreeRunsInNextStep(const GameEntity& bot) {
        SendTo(bot, {});
        Step();
        return ContextOf(bot).navigationType == NavigationType::None;
    }

    /// An actor, and the client that controls it.
    struct Controlled {
        int32_t mode = EGameModeType_KillEvent;
        /// Rows in the tables ActorInfos and AIInfos.
        int32_t actor = kHero, row = kIdle;
        /// ID of the player whose client controls the actor.
        int64_t controller = kPlayerId;
        bool isControllerAI = true, isNewSyncMode = true;
    };
    /// Creates an actor in a new battle, and returns those of its components that depend on who controls it.
    std::vector<std::string> ComponentsOf(const Controlled& values) {
        Open(values.mode);
        SetNewSyncMode(values.isNewSyncMode);
        ActorInfo record = Record(5, values.actor, 1);
        record.actorBaseData.Make().agentId = values.row;
        // First, a different client controls the actor. The last message should change nothing.
        const int64_t other = values.controller == kPlayerId ? kOtherClient : kPlayerId;
        for (const int64_t controller : {other, values.controller, values.controller}) {
            record.agentData.Make() = {.controlId = controller, .controllerIsAI = values.isControllerAI};
            Send({record});
        }
        EXPECT_EQ(battle->aIModule().FindEntity(5) != nullptr, Find(5)->HasComponent<AgentComponent>());

        const std::pair<int, const char*> candidates[] = {{IndexOf<LocalControlComponent>, "LocalControl"},
                                                          {IndexOf<PhysicSyncSendComponent>, "PhysicSyncSend"},
                                                          {IndexOf<AgentComponent>, "Agent"},
                                                          {IndexOf<PhysicSyncReciveComponent>, "PhysicSyncRecive"},
                                                          {IndexOf<NetPlayerSnapshotsComponent>, "NetPlayerSnapshots"},
                                                          {IndexOf<DirectSyncObjectStateComponent>, "DirectSync"},
                                                          {IndexOf<AIMassAgentComponent>, "AIMassAgent"}};
        std::vector<std::string> names;
        for (const auto& [index, name] : candidates) {
            if (Find(5)->HasComponent(index)) names.push_back(name);
        }
        return names;
    }

    /// Starts to search for the nearest enemy of the bots, in a sector of 90 degrees along the z axis.
    void StartSearch(AIJobHelperCheckEnemy& helper, float range) {
        helper.FillJobData(battle->world().GetGroup(Matcher::AllOf<ActorDataComponent>()), /*aiIndex=*/0);
        helper.CreateFindEnemyJob(kBotCamp, Vector3::Forward(), /*position=*/{}, /*angle=*/90, range,
                                  AIJobHelperCheckEnemy::SearchType::Enemy);
    }
    GameEntity* NearestEnemy(float range) {
        AIJobHelperCheckEnemy helper;
        helper.Create();
        StartSearch(helper, range);
        Step();
        return helper.GetNeareastEntity();
    }

    /// Adds a bot that walks to the goal, and returns it in the middle of its jump across the link.
    GameEntity& AddJumpingBot() {
        GameEntity& bot = AddBot({.index = 1, .row = patrol, .position = {35, 0, 0}});
        EXPECT_TRUE(StepUntil([&] { return PositionOf(bot).x > 42; }));
        EXPECT_TRUE(bot.agentComponent()->IsOnOffMeshLink());
        return bot;
    }

    static constexpr float kLaneWidth = 20, kFirstLaneStart = -40;

    const int32_t walker = AddRow(R"({"class": "SeekTarget", "eSeekType": 2})");
    const int32_t clearsGoal = AddRow(R"({"class": "ClearNavTarget"})");
    /// A bot that walks to the goal of its enemies.
    const int32_t patrol = AddRow(
        R"({"class": "Sequence", "children": [{"class": "SearchGoalV2"}, {"class": "SeekTarget", "eSeekType": 2}]})");

private:
    int32_t mLastCrossing = 0;
};

TEST_F(BotWorldTest, BotsCreatedTogetherSpreadOverLanes) {
    AddLanes();
    Open();

    // Four bots appear in the same step, and walk from the west to the east.
    std::vector<ActorInfo> records;
    for (int32_t index = 1; index <= 4; ++index)
        records.push_back(BotRecord({.index = index, .row = walker, .position = {-15, 0, 1}}));
    Send(records);
    Step();
    for (int32_t index = 1; index <= 4; ++index) SendTo(*Find(index), {15, 0, 1});

    // Note the lane in which each bot passes the middle of the map.
    std::map<int32_t, int> lanes;
    ASSERT_TRUE(StepUntil([&] {
        for (int32_t index = 1; index <= 4; ++index) {
            const Vector3 position = PositionOf(*Find(index));
            if (position.x > 0) lanes.emplace(index, LaneAt(position));
        }
        return lanes.size() == 4;
    }));
    EXPECT_EQ(lanes[1], 0);
    EXPECT_TRUE(Prefers(*Find(2), 1)) << "this bot walks along z = 0, which is also the edge of the next lane";
    EXPECT_EQ(lanes[3], 2);
    EXPECT_EQ(lanes[4], 3);
}

TEST_F(BotWorldTest, RandomLaneIsNeverDrawnTwiceInRow) {
    AddLanes();
    Open();
    const GameEntity& bot = AddBot({.index = 1});
    const auto currentLane = [&] {
        int lane = 0;
        while (!Prefers(bot, lane)) ++lane;
        return lane;
    };
    for (int draw = 0; draw < 20; ++draw) {
        const int lastLane = currentLane();
        bot.agentComponent()->SetNavAreaCost(AgentComponent::kRandomLane);
        EXPECT_NE(currentLane(), lastLane);
    }
}

TEST_F(BotWorldTest, BotCrossesLinksWithEachMethod) {
    using enum OffMeshLinkMoveMethod;
    OpenWithLinkToGoal();
    const Crossing parabola = CrossLink(Parabola);
    EXPECT_NEAR(parabola.maxHeight, 0.8f, 0.15f);
    EXPECT_NEAR(parabola.seconds, 1, 0.15f);

    const Crossing curve = CrossLink(Curve);
    EXPECT_NEAR(curve.maxHeight, 2, 0.15f);
    EXPECT_NEAR(curve.seconds, 0.5f, 0.15f);

    const Crossing normalSpeed = CrossLink(NormalSpeed);
    EXPECT_NEAR(normalSpeed.maxHeight, 0, 0.15f);
    EXPECT_NEAR(normalSpeed.seconds, 1.2f, 0.15f) << "bots walk at 5 m/s, and the link is 6 m long";

    const Crossing teleport = CrossLink(Teleport);
    EXPECT_NEAR(teleport.maxHeight, 0, 0.15f);
    EXPECT_NEAR(teleport.seconds, 0, 0.15f);
}

TEST_F(BotWorldTest, BotStunnedInJumpStaysWhereItLands) {
    OpenWithLinkToGoal();
    const GameEntity& bot = AddJumpingBot();
    bot.localControlComponent()->Moveable = false;
    StepFor(2);
    EXPECT_NEAR(PositionOf(bot).x, 45, 0.6f) << "the link ends at x = 45";
    bot.localControlComponent()->Moveable = true;
    EXPECT_TRUE(StepUntil([&] { return PositionOf(bot).x > 51; }, /*seconds=*/3)) << "should continue after the stun";
}

TEST_F(BotWorldTest, BotPlacedInJumpDoesNotReturnToJump) {
    OpenWithLinkToGoal();
    const GameEntity& bot = AddJumpingBot();
    const Vector3 middleOfJump = PositionOf(bot);
    const auto place = [&](const Vector3& position) {
        bot.initialPositionComponent()->SetPositionAndRotation(position, /*rotation=*/{}, /*timeStamp=*/0,
                                                               /*viewYRot=*/0);
    };
    place({10, 0, 0});
    Step(5);
    EXPECT_LT(PositionOf(bot).x, 12);
    EXPECT_TRUE(StepUntil([&] { return PositionOf(bot).x > 51; })) << "should walk to the goal again";

    // After a reconnect, the server may send an old position.
    place(middleOfJump);
    EXPECT_TRUE(StepUntil([&] { return PositionOf(bot).x > 51; })) << "shouldn't hang in the air";
}

TEST_F(BotWorldTest, JumpingBotHangsInAirDuringPause) {
    OpenWithLinkToGoal();
    const GameEntity& bot = AddJumpingBot();
    const Vector3 position = PositionOf(bot);
    TimeManager::PauseFightGameClient(true);
    StepFor(2);
    EXPECT_EQ(PositionOf(bot), position);
    TimeManager::PauseFightGameClient(false);
    EXPECT_TRUE(StepUntil([&] { return PositionOf(bot).x > 51; }, /*seconds=*/3)) << "should continue after the pause";
}

TEST_F(BotWorldTest, PushedBotDoesNotStayFaster) {
    Open();
    GameEntity& bot = AddBot({.index = 4});
    Step(2);
    // The velocity of a push that has ended before the bot lands.
    bot.agentComponent()->isDisableAILogic = true;
    bot.rigibodyComponent()->SetKinematic(false);
    bot.velocityComponent()->SetAdd_velocity({0, 3, 2});
    ASSERT_TRUE(StepUntil([&] { return !bot.agentComponent()->isDisableAILogic; }, /*seconds=*/3));
    EXPECT_GT(PositionOf(bot).z, 0.5f);
    Step();
    EXPECT_EQ(bot.velocityComponent()->GetRealSpeed(), 0);
}

TEST_F(BotWorldTest, BotDoesNotRunOnSpotAfterArrival) {
    // The tree stops steering the bot after a second, but the bot still walks to its destination.
    const int32_t steersBriefly = AddRow(
        R"({"class": "Sequence", "children": [
            {"class": "SeekTarget", "eSeekType": 2}, {"class": "WaitUntil", "condition": {"class": "CheckBeAttack"}}]})");
    Open();
    const GameEntity& bot = AddBot({.index = 4, .row = steersBriefly});
    SendTo(bot, {10, 0, 0});
    ASSERT_TRUE(StepUntil([&] { return PositionOf(bot).x > 9.5f; }, /*seconds=*/5));
    EXPECT_NE(bot.rigibodyComponent()->moveDir, Vector3());
    StepFor(1);
    EXPECT_EQ(bot.rigibodyComponent()->moveDir, Vector3());
}

TEST_F(BotWorldTest, TreeRunsOnlyIfEnabledAndBotIsAlive) {
    Open();
    const GameEntity& bot = AddBot({.index = 1, .row = clearsGoal, .position = {1, 0, 1}});
    EXPECT_TRUE(TreeRunsInNextStep(bot));

    bool& areTreesEnabled = battle->aIModule().GetSingleEntity().aiSwtichComponent()->Switch;
    areTreesEnabled = false;
    EXPECT_FALSE(TreeRunsInNextStep(bot));
    areTreesEnabled = true;

    bot.stateComponent()->AddState(State::Dead);
    EXPECT_FALSE(TreeRunsInNextStep(bot));
    bot.stateComponent()->RemoveState(State::Dead);
    EXPECT_TRUE(TreeRunsInNextStep(bot));
}

TEST_F(BotWorldTest, PooledTreeAndModelWorkInNextBattle) {
    for (int battleNumber = 1; battleNumber <= 2; ++battleNumber) {
        Open();
        const GameEntity& bot = AddBot({.index = 1, .row = clearsGoal, .position = {1, 0, 1}});
        EXPECT_EQ(bot.transformComponent()->GetRoot()->Object().GetComponents<NavMeshAgent>().size(), 1u)
            << "the model should not have kept the agent of the first bot";
        EXPECT_TRUE(TreeRunsInNextStep(bot));
    }
}

TEST_F(BotWorldTest, TreeTicksEquallyOftenAtEveryFrameRate) {
    Open();
    const GameEntity& bot = AddBot({.index = 1, .row = clearsGoal, .position = {1, 0, 1}});
    constexpr int kSeconds = 2, kTicksPerSecond = 30;
    for (const int framesPerSecond : {30, 60, 144}) {
        int ticks = 0;
        for (int frame = 0; frame < kSeconds * framesPerSecond; ++frame) {
            SendTo(bot, {});
            RunFrames(1, 1.0f / static_cast<float>(framesPerSecond));
            // The tree clears the bot's goal.
            const bool wasTicked = ContextOf(bot).navigationType == NavigationType::None;
            if (wasTicked) ++ticks;
        }
        EXPECT_NEAR(ticks, kSeconds * kTicksPerSecond, 2) << "at " << framesPerSecond << " frames per second";
    }
}

TEST_F(BotWorldTest, MissingRowOrTreeIsReported) {
    constexpr int32_t kMissingRow = 49, kRowWithMissingTree = 50;
    botRows.infos.Add() = {.tblId = kRowWithMissingTree, .btroot = 50};
    Open();
    AddBot({.index = 1, .row = kMissingRow, .position = {1, 0, 1}});
    Step(3);
    EXPECT_THAT(TakeErrors(), ElementsAre("AgentId = 49 is NULL!!! , ActorId = 1"));
    AddBot({.index = 2, .row = kRowWithMissingTree, .position = {1, 0, 1}});
    EXPECT_THAT(TakeErrors(), ::testing::Contains("create AI BT error! id: 50"));
    for (const int32_t index : {1, 2}) {
        Find(index)->Destroy();
        EXPECT_FALSE(battle->aIModule().FindEntity(index)) << "the bot's AI data should be destroyed, too";
    }
}

TEST_F(BotWorldTest, BotRemembersAttackerUnlessItsTargetIsNearer) {
    Open();
    // The bot fights an enemy who is 10 m away.
    constexpr int32_t kBot = 1, kTarget = 2, kFar = 3, kNear = 4, kMissing = 99;
    const GameEntity& bot = AddBot({.index = kBot, .position = {0, 0, 1}});
    ContextOf(bot).target = &AddActorWithoutAI({.index = kTarget, .camp = kRivalCamp, .position = {10, 0, 1}});
    AddActorWithoutAI({.index = kFar, .camp = kRivalCamp, .position = {-10.5f, 0, 1}});
    AddActorWithoutAI({.index = kNear, .camp = kRivalCamp, .position = {-9.5f, 0, 1}});

    Hurt({.attacker = kFar, .victim = kBot});
    Hurt({.attacker = kNear, .victim = kBot, .damage = 0});
    Hurt({.attacker = kMissing, .victim = kBot});
    Hurt({.attacker = kBot, .victim = kBot});  // The poison counts as self-inflicted damage.
    constexpr int32_t kNobody = -1;
    EXPECT_EQ(ContextOf(bot).attackIndex, kNobody) << "should ignore all of these hits";
    Hurt({.attacker = kNear, .victim = kBot});
    EXPECT_EQ(ContextOf(bot).attackIndex, kNear);
}

TEST_F(BotWorldTest, TreeKnowsNearestEnemy) {
    Open();
    const GameEntity& bot = AddBot({.index = 1, .position = {0, 0, 1}});
    AddActorWithoutAI({.index = 2, .camp = kRivalCamp, .position = {10, 0, 1}});
    const GameEntity& nearest = AddActorWithoutAI({.index = 3, .camp = kRivalCamp, .position = {-9.5f, 0, 1}});
    Step(6);  // The search takes place five times per second.
    EXPECT_EQ(BoardOf(bot).Get<GameEntity>("TempTargetEntity"), &nearest);
}

TEST_F(BotWorldTest, OnlyControllingClientRunsBot) {
    EXPECT_THAT(ComponentsOf({.controller = kPlayerId}), ElementsAre("LocalControl", "PhysicSyncSend", "Agent"));
    EXPECT_THAT(ComponentsOf({.controller = kOtherClient}), ElementsAre("PhysicSyncRecive"));
    EXPECT_THAT(ComponentsOf({.controller = kOtherClient, .isNewSyncMode = false}), ElementsAre("PhysicSyncRecive"));
    EXPECT_THAT(ComponentsOf({.mode = EGameModeType_Parkour}), ElementsAre("LocalControl", "PhysicSyncSend"))
        << "runners should have no navigation agent";
}

TEST_F(BotWorldTest, MonsterWithoutTreeBelongsToCrowd) {
    constexpr int32_t kWithoutTree = 60;
    botRows.infos.Add() = {.tblId = kWithoutTree};
    EXPECT_THAT(ComponentsOf({.mode = EGameModeType_PVE, .actor = kImp, .row = kWithoutTree}),
                ElementsAre("LocalControl", "AIMassAgent"));
    EXPECT_THAT(ComponentsOf({.mode = EGameModeType_PVE, .actor = kImp}),
                ElementsAre("LocalControl", "PhysicSyncSend", "Agent"));
}

TEST_F(BotWorldTest, PlayersClientMovesDrone) {
    EXPECT_THAT(ComponentsOf({.actor = kDrone, .row = 0, .isControllerAI = false}),
                ElementsAre("LocalControl", "PhysicSyncSend"));
}

TEST_F(BotWorldTest, SynchronisationOfBallDependsOnController) {
    constexpr int32_t kBall = 9;
    actorRows.infos.Add() = {.tblId = kBall,
                             .actor_type = EActorType_FootBall,
                             .model_path = "Test/Logic",
                             .renderModel_path = "Test/Thing"};
    const auto componentsOfBall = [&](int64_t controller, bool isControllerAI, bool isNewSyncMode = true) {
        return ComponentsOf({EGameModeType_FootBall, kBall, /*row=*/0, controller, isControllerAI, isNewSyncMode});
    };
    EXPECT_THAT(componentsOfBall(kPlayerId, /*isControllerAI=*/true), ElementsAre("LocalControl", "PhysicSyncSend"));
    EXPECT_THAT(componentsOfBall(kPlayerId, /*isControllerAI=*/false), ElementsAre("LocalControl", "DirectSync"));
    EXPECT_THAT(componentsOfBall(kOtherClient, /*isControllerAI=*/true), ElementsAre("PhysicSyncRecive"));
    EXPECT_THAT(componentsOfBall(kOtherClient, /*isControllerAI=*/false), ElementsAre("NetPlayerSnapshots"));
    EXPECT_THAT(componentsOfBall(kOtherClient, /*isControllerAI=*/false, /*isNewSyncMode=*/false),
                ElementsAre("PhysicSyncRecive"));
}

TEST_F(BotWorldTest, ParkourRunnerDodgesBarrierAndJumpsAtWall) {
    // These actions run when a runner jumps, and when a runner touches a wall. Their durations are in milliseconds.
    constexpr int32_t kTouchWall = 235;
    DefineAs(kJump, R"({"class": "KeepRunningNode", "durationTime": 600000})");
    DefineAs(kTouchWall, R"({"class": "KeepRunningNode", "durationTime": 100})");
    AddBox({-18.5f, 1, 0}, {0.5f, 2, 1.6f});  // A barrier, narrow enough to run around it.
    AddBox({0, 1, 0}, {0.5f, 2, 60});         // A wall across the whole track.
    Open(EGameModeType_Parkour);
    const GameEntity& runner = AddBot({.index = 1, .position = {-30, 0, 0}});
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
    GameEntity& enemy = AddActorWithoutAI({.index = 2, .camp = kEnemyCamp, .position = {1, 0, -6}});
    SetAutoBattle(true);

    // The player faces the enemy, so the simulated joystick is pulled back.
    player.forwardComponent()->TurnTo({0, 180, 0});
    AIInputComponent& stick = *player.aiInputComponent();
    stick.nearestEnemy = &enemy;
    ASSERT_TRUE(StepUntil([&] { return stick.tmpDir != Vector3(); }, 1));
    EXPECT_NEAR(stick.tmpDir.y, -1, 0.01f);

    // This value makes the player jump when `DoSkill` is called.
    stick.tmpDir.z = 1;
    AIInputSystem::DoSkill(player);
    Random::Seed(1);
    enemy.stateComponent()->AddState(State::Dead);
    Step(6);
    EXPECT_EQ(Running(player, kJump), 1);
    EXPECT_GT(stick.tmpDir.y, -0.9f) << "should push the joystick in a random direction, because the enemy is dead";
}

TEST_F(BotWorldTest, AutoBattleContinuesAfterFreeze) {
    const int32_t freeze = Define(R"({"class": "DizzyNode"})"), recover = Define(R"({"class": "RecoverNode"})");
    Open();
    GameEntity& player = SpawnPlayer();
    SetAutoBattle(true);
    // While this flag is set, the player's tree doesn't run, so the player neither aims nor fires.
    const bool& isPaused = player.agentComponent()->isDisableAILogic;
    Start(player, freeze);
    EXPECT_TRUE(isPaused);
    Start(player, recover);
    EXPECT_FALSE(isPaused);
}

TEST_F(BotWorldTest, AnglesToTheRightAreNegative) {
    EXPECT_NEAR(AIInputSystem::GetAngle(Vector3::Forward(), Vector3::Right()), -90, 0.01f);
}

TEST_F(BotWorldTest, JobFindsNearestEnemyInSector) {
    Open();
    AddActorWithoutAI({.index = 1, .camp = kBotCamp, .position = {0, 0, 1}});     // A teammate.
    AddActorWithoutAI({.index = 2, .camp = kRivalCamp, .position = {0, 0, -2}});  // Outside the sector.
    // Two enemies are 5 m away. Actors without a camp are everybody's enemies.
    const GameEntity& first = AddActorWithoutAI({.index = 3, .camp = kNoCamp, .position = {3, 0, 4}});
    AddActorWithoutAI({.index = 4, .camp = kRivalCamp, .position = {-3, 0, 4}});
    EXPECT_EQ(NearestEnemy(/*range=*/20), &first) << "of two equally near enemies, should find the first";
    EXPECT_EQ(NearestEnemy(/*range=*/4.9f), nullptr);
}

TEST_F(BotWorldTest, JobIgnoresDeadAndInvisibleEnemies) {
    Open();
    const GameEntity& enemy = AddActorWithoutAI({.index = 1, .camp = kRivalCamp, .position = {0, 0, 3}});
    enemy.stateComponent()->AddState(State::Invisible);
    EXPECT_EQ(NearestEnemy(/*range=*/20), nullptr);
    enemy.stateComponent()->RemoveState(State::Invisible);
    enemy.stateComponent()->AddState(State::Dead);
    EXPECT_EQ(NearestEnemy(/*range=*/20), nullptr);
    enemy.stateComponent()->RemoveState(State::Dead);
    EXPECT_EQ(NearestEnemy(/*range=*/20), &enemy);
}

TEST_F(BotWorldTest, ResultOfJobIsAvailableInNextStep) {
    Open();
    const GameEntity& enemy = AddActorWithoutAI({.index = 1, .camp = kRivalCamp, .position = {0, 0, 3}});
    AIJobHelperCheckEnemy helper;
    helper.Create();
    for (int search = 1; search <= 2; ++search) {
        StartSearch(helper, /*range=*/20);
        EXPECT_FALSE(helper.GetNeareastEntity()) << "should not return the result of an earlier search";
        Step();
        EXPECT_EQ(helper.GetNeareastEntity(), &enemy);
    }
    EXPECT_FALSE(helper.GetNeareastEntity(kImp)) << "the result isn't an imp";
}

TEST_F(BotWorldTest, JobReportsTooManyCandidates) {
    Open();
    const GameEntity& enemy = AddActorWithoutAI({.index = 1, .camp = kRivalCamp, .position = {0, 0, 3}});
    for (size_t added = 0; added <= AIJobHelperCheckEnemy::BUFFER_SIZE; ++added)
        AddItem({.index = static_cast<int32_t>(10 + added), .row = 1});
    EXPECT_EQ(NearestEnemy(/*range=*/20), &enemy);
    EXPECT_THAT(TakeErrors(), ElementsAre("JobCheckEnemy Buffer Overrun!!"));
}

TEST_F(BotWorldTest, BotTakesCoverUnlessItAttacks) {
    AddBox({0, 1, 8}, {4, 2, 0.5f});
    Open();
    // The bot wants to stand 5 m from its target, at an angle of 0, 90, -90 or 180 degrees to the direction in which it
    // is now. The wall is between them.
    const Vector3 target{0, 0, 10}, botPosition{0, 0, 0};
    AIInfosData row = botRows.infos[0];
    EXPECT_LT(Distance(AIUtilities::GetNextPostion(target, botPosition, row, /*attack=*/false), {0, 0, 5}), 0.01f)
        << "should take cover behind the wall";
    EXPECT_NEAR(std::abs(AIUtilities::GetNextPostion(target, botPosition, row, /*attack=*/true).x), 5, 0.01f)
        << "should stand beside the wall, with a clear line";
    row.keepDistance = 0;
    EXPECT_EQ(AIUtilities::GetNextPostion(target, botPosition, row, /*attack=*/true), target);
}

TEST_F(BotWorldTest, SamplesFarthestPositionOnFloor) {
    Open();
    // The floor ends at x = 40. From x = 30, tries the distances 20, 16, 12 and 8.
    Vector3 position;
    EXPECT_TRUE(AIUtilities::SamplePostionInNavMeshMaxDistance({30, 0, 0}, {2, 0, 0}, /*maxDistance=*/20, /*range=*/2,
                                                               position));
    EXPECT_NEAR(position.x, 38, 0.01f);
    EXPECT_FALSE(AIUtilities::SamplePostionInNavMeshMaxDistance({30, 0, 0}, {1, 0, 0}, /*maxDistance=*/20, /*range=*/0,
                                                                position))
        << "should only try the distance 20";
}

TEST_F(BotWorldTest, RandomPositionKeepsDistanceFromBot) {
    Open();
    GameEntity& bot = AddBot({.index = 1, .position = {0, 0, 1}});
    Vector3 position;
    EXPECT_TRUE(AIUtilities::AiRandomPosition({0, 0, 2}, /*range=*/1, /*minDistance=*/6, &bot, position));
    EXPECT_NEAR(position.z, 1 + 6, 0.5f);
}

TEST_F(BotWorldTest, OnlyDribblingBotChecksWholePath) {
    Open();
    NavMeshAgent* agent = AddBot({.index = 1, .position = {0, 0, 1}}).agentComponent()->agent.Get();
    // The path leaves the floor. Other bots only check the next 5 m.
    constexpr Vector3 kOutside{500, 0, 0};
    EXPECT_TRUE(AIUtilities::CalculateNextPath(agent, kOutside, /*isDribbleFootBall=*/false));
    EXPECT_FALSE(AIUtilities::CalculateNextPath(agent, kOutside, /*isDribbleFootBall=*/true));
}

TEST_F(BotWorldTest, BotLosesTargetOutsideItsSector) {
    using AIUtilities::ResetTargetState;
    Open();
    GameEntity& bot = AddBot({.index = 1, .position = {0, 0, 1}});
    // The target is behind the bot. It is lost if the bot only sees a sector of 90 degrees.
    const AIEntity& aiEntity = *battle->aIModule().FindEntity(1);
    ContextOf(bot).Pursue(&AddActorWithoutAI({.index = 2, .camp = kRivalCamp, .position = {0, 0, -5}}),
                          NavigationType::Enemy);
    ResetTargetState(aiEntity, bot, /*angle=*/360, /*range=*/10, /*discard=*/true);
    EXPECT_TRUE(ContextOf(bot).target);
    ResetTargetState(aiEntity, bot, /*angle=*/90, /*range=*/10, /*discard=*/false);
    EXPECT_TRUE(!ContextOf(bot).target && ContextOf(bot).navigateTarget) << "should still walk to the lost target";
    ResetTargetState(aiEntity, bot, /*angle=*/90, /*range=*/10, /*discard=*/false);
    EXPECT_EQ(ContextOf(bot).navigationType, NavigationType::None)
        << "should stop, because there is no target any more";
}

}  // namespace Quillory
