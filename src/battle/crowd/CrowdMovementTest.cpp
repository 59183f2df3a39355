#include "battle/ActorHelpers.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/crowd/AIAnyPathUpdateSystem.h"
#include "battle/crowd/AIMassAgentComponent.h"
#include "battle/crowd/FollowJobs.h"
#include "battle/crowd/SceneAIAgentsTransformComponent.h"
#include "battle/crowd/testing/CrowdTest.h"
#include "ecs/world/WorldModule.h"
#include "engine/jobs/Jobs.h"
#include "engine/navigation/NavMesh.h"
#include "engine/navigation/Navigation.h"
#include "engine/navigation/testing/Maze.h"
#include "engine/testing/Allocations.h"

namespace Quillory {

class CrowdMovementTest : public CrowdTest {
protected:
    static constexpr int kStepsPerSecond = 15;

    struct ChaseOptions {
        int monsters = 0, steps = 0, framesPerStep = 1;
    };

    static std::vector<Vector3> MonsterPositions() {
        std::vector<Vector3> positions;
        for (const GameEntity* monster : Monsters()) positions.push_back(PositionOf(*monster));
        return positions;
    }

    /// Returns the number of monsters with another one closer than their own radius, 0.4 m.
    static ptrdiff_t CountSqueezedMonsters() {
        const std::vector<Vector3> positions = MonsterPositions();
        return std::ranges::count_if(positions, [&](const Vector3& one) {
            const auto isClose = [&](const Vector3& other) { return Distance(one, other) < 0.4f; };
            return std::ranges::count_if(positions, isClose) > 1;  // One of them is the monster itself.
        });
    }

    /// Returns the position at which a monster starts in `Chase`: in the middle of the hall.
    static Vector3 StartOfChase(int monster) { return CrowdTestScene::StartOf(monster) - Vector3{0, 0, 16}; }

    /// Lets monsters chase a player who walks in a circle. Returns their positions at the end.
    std::vector<Vector3> Chase(const ChaseOptions& chase) {
        EnterHall();
        for (int i = 0; i < chase.monsters; ++i) CrowdTestScene::AddMonster(StartOfChase(i));
        const float frameTime = Time::FixedDeltaTime() / static_cast<float>(chase.framesPerStep);
        for (int step = 0; step < chase.steps; ++step) {
            MovePlayer(CrowdTestScene::PlayerAt(static_cast<float>(step) / kStepsPerSecond));
            RunFrames(chase.framesPerStep, frameTime);
        }
        return MonsterPositions();
    }
};

TEST_F(CrowdMovementTest, CrowdReachesMovingPlayerAroundWallsAndKeepsApart) {
    Jobs::UseThreads(true);
    EnterHall();
    for (int i = 0; i < 300; ++i) CrowdTestScene::AddMonster(CrowdTestScene::StartOf(i));
    int step = 0;
    Vector3 player;
    const auto walkOneStep = [&] {
        player = CrowdTestScene::PlayerAt(static_cast<float>(step) / kStepsPerSecond);
        MovePlayer(player);
        Step();
        ASSERT_TRUE(std::ranges::none_of(MonsterPositions(), CrowdTestScene::IsInWall)) << step;
        ++step;
    };
    while (step <= 5 * kStepsPerSecond) ASSERT_NO_FATAL_FAILURE(walkOneStep());
    EXPECT_LT(CountSqueezedMonsters(), 15) << "only monsters at the ends of walls may be crowded";

    const auto isFar = [&](const Vector3& position) { return Distance(position, player) > 10; };
    while (std::ranges::any_of(MonsterPositions(), isFar)) {
        ASSERT_LT(step, 40 * kStepsPerSecond) << "all monsters should have reached the player";
        ASSERT_NO_FATAL_FAILURE(walkOneStep());
    }
    for (const GameEntity* monster : Monsters()) {
        ASSERT_LT(Distance(monster->renderTransformComponent()->GetPosition(), PositionOf(*monster)), 0.7f)
            << "the visible models should follow closely";
    }
}

TEST_F(CrowdMovementTest, BattleCanEndWhileJobsAreRunning) {
    Jobs::UseThreads(true);
    EnterHall();
    for (int i = 0; i < 300; ++i) CrowdTestScene::AddMonster(CrowdTestScene::StartOf(i));
    Step(5);

    // This starts the path search and the follow jobs. `Cleanup`, which would wait for them, isn't called.
    MovePlayer({-20, 0, 20});
    battle->world().FixedExecuteSystems();
    ASSERT_TRUE(PVE2GamePlayConstant::Get().IsAgentFollowSystemInFlight);
    battle->DestoryAll();
    ZivIdarIviduve::Get().Clear();
    EXPECT_FALSE(PVE2GamePlayConstant::Get().IsAgentFollowSystemInFlight);
}

TEST_F(CrowdMovementTest, ThreadsAndFrameRateDontChangeResult) {
    // A binary fraction, so that several frames take exactly as long as one step.
    Time::SetFixedDeltaTime(1.0f / 16);
    constexpr int kMonsters = 80, kSteps = 45, kAnyMonster = 20;
    const std::vector<Vector3> withoutThreads = Chase({.monsters = kMonsters, .steps = kSteps});
    EXPECT_GT(Distance(withoutThreads[kAnyMonster], StartOfChase(kAnyMonster)), 3) << "the monsters should have moved";

    Jobs::UseThreads(true);
    const std::vector<Vector3> withThreads = Chase({.monsters = kMonsters, .steps = kSteps});
    EXPECT_EQ(std::memcmp(withoutThreads.data(), withThreads.data(), withThreads.size() * sizeof(Vector3)), 0)
        << "every bit should be the same";
    EXPECT_EQ(Chase({.monsters = kMonsters, .steps = kSteps, .framesPerStep = 4}), withoutThreads);
}

TEST_F(CrowdMovementTest, MonsterRunsWhenCloserAndNeverTurnsBack) {
    EnterHall();
    const GameEntity& monster = CrowdTestScene::AddMonster({25, 0, 25});
    int step = 0;
    float maxSpeed = 0;
    // Returns the monster's speed in metres per second.
    const auto stepAndMeasureSpeed = [&] {
        // The player moves back and forth, so that the monster needs a new path in each step.
        MovePlayer({25 + 0.2f * static_cast<float>(step % 2), 0, 0});
        const Vector3 before = PositionOf(monster);
        Step();
        ++step;
        EXPECT_LE(PositionOf(monster).z, before.z + 1e-4f) << "should never turn back, step " << step;
        const float speed = Distance(PositionOf(monster), before) * kStepsPerSecond;
        maxSpeed = std::max(maxSpeed, speed);
        return speed;
    };
    constexpr float kWalkingSpeed = 3, kRunningSpeed = 1.5f * kWalkingSpeed;
    while (step < 30) stepAndMeasureSpeed();
    EXPECT_NEAR(stepAndMeasureSpeed(), kWalkingSpeed, 0.02f);

    // Monsters run if they are less than 10 m away from the player.
    while (PositionOf(monster).z > 1) {
        ASSERT_LT(step, 130) << "the monster should have reached the player";
        stepAndMeasureSpeed();
    }
    EXPECT_NEAR(maxSpeed, kRunningSpeed, 0.02f);
}

TEST_F(CrowdMovementTest, ReusedModelIgnoresResultsOfOldMonster) {
    EnterHall();
    GameEntity& old = CrowdTestScene::AddMonster({0, 0, 12});
    const MassAgent* model = Crowd::AgentOf(old);
    Step(5);

    // Start the jobs that search for a path and move the monster.
    MovePlayer({1, 0, -2});
    battle->world().FixedExecuteSystems();

    // Before they end, replace the monster by another one, which gets the same model from the pool.
    old.Destroy();
    const GameEntity& next = CrowdTestScene::AddMonster({20, 0, -20});
    ASSERT_EQ(Crowd::AgentOf(next), model);

    // `Cleanup` applies the results of the jobs.
    battle->world().Cleanup();
    EXPECT_EQ(PositionOf(next), (Vector3{20, 0, -20}));
    EXPECT_EQ(model->Velocity, Vector3());
    EXPECT_TRUE(Crowd::PathOf(next)->Points.empty());
}

TEST_F(CrowdMovementTest, WaitingAndPushedMonstersStay) {
    EnterHall();
    const GameEntity& waiting = CrowdTestScene::AddMonster(Crowd::kWaitingPosition);
    const GameEntity& pushed = CrowdTestScene::AddMonster({5, 0, 0});
    pushed.aiMassAgentComponent()->massActionState = MassActionState::UPDATE;
    pushed.aiMassAgentComponent()->EnablePunckBack = true;
    Step(10);
    EXPECT_EQ(PositionOf(waiting), Crowd::kWaitingPosition);
    EXPECT_EQ(PositionOf(pushed), (Vector3{5, 0, 0}));
}

TEST_F(CrowdMovementTest, MonsterKeepsPathWhilePlayerIsInAir) {
    const Vector3 playerOnFloor{0, 0, -2}, playerInAir{0, 3, -2};
    EnterHall(playerOnFloor);
    const GameEntity& monster = CrowdTestScene::AddMonster({0, 0, 14});
    Step(10);
    EXPECT_GE(Crowd::PathOf(monster)->Points.size(), 2u);
    TakeWarnings();
    MovePlayer(playerInAir);
    Step();
    EXPECT_THAT(TakeWarnings(), ::testing::Contains(::testing::HasSubstr("FindPath Abort Player Pos Invalid")));
    EXPECT_EQ(Crowd::PathOf(monster)->Destination, playerOnFloor);
}

TEST_F(CrowdMovementTest, SteeringDoesNotAllocateInSteadyState) {
    Chase({.monsters = 60, .steps = 30});
    // Find the two systems by the ends of their type names, which the compiler terminates with an "E".
    std::vector<ISystem*> steering;
    for (const auto& system : battle->world().context().systems().GetAllSystems()) {
        const std::string_view name = typeid(*system).name();
        if (name.ends_with("AnyPathUpdateSystemE") || name.ends_with("FollowJobSystemE"))
            steering.push_back(system.get());
    }
    ASSERT_EQ(steering.size(), 2u);
    const std::vector<Vector3> before = MonsterPositions();
    MovePlayer({2, 0, -3});
    const auto step = [&] {
        for (ISystem* system : steering) dynamic_cast<IFixedExecuteSystem&>(*system).FixedExecute();
        for (ISystem* system : steering) dynamic_cast<ICleanupSystem&>(*system).Cleanup();
    };
    EXPECT_EQ(AllocationsOf(step), 0u);
    EXPECT_NE(MonsterPositions(), before) << "the step should have moved the monsters";
}

TEST_F(CrowdMovementTest, OnlyFiveHundredModelsFollowTheirMonsters) {
    EnterHall();
    for (size_t i = 0; i < SceneAIAgentsTransformComponent::MAX_CACHE_SIZE; ++i)
        CrowdTestScene::AddMonster(Crowd::kWaitingPosition);
    const GameEntity& oneTooMany = CrowdTestScene::AddMonster({10, 0, 20});
    // The model of a falling monster is moved by another component. This makes room for the next new monster.
    Monsters().front()->AddComponent(IndexOf<PVE2MonsterFallingComponent>);
    const GameEntity& last = CrowdTestScene::AddMonster({-10, 0, 20});
    Step(6);
    EXPECT_EQ(oneTooMany.renderTransformComponent()->GetPosition(), (Vector3{10, 0, 20})) << "its model should stay";
    EXPECT_LT(last.renderTransformComponent()->GetPosition().z, 19.8f) << "its model should move";
}

using CrowdJobsTest = GameTest;

TEST_F(CrowdJobsTest, AgentAvoidsNeighbourOnlyAwayFromPlayer) {
    // Agents crowd together when they are closer to the player than this.
    static constexpr float kAvoidanceEnds = 2;
    struct Case {
        float distanceToPlayer = kAvoidanceEnds + 0.1f;
        bool avoids = true, isNeighbourDead = false;
        float distanceToGoal = 10;
    };
    // An agent at the origin makes a step along the z axis, where its neighbour stands in the way.
    const auto stepOf = [](const Case& given) {
        FollowJobs jobs;
        jobs.deltaTime = 0.125f;
        jobs.avoids = given.avoids;
        jobs.CheckAvoidDistance = kAvoidanceEnds;
        jobs.playerPos = {0, 0, given.distanceToPlayer};
        jobs.agents = {
            {.data = {.Destination = {0, 0, given.distanceToGoal}, .Speed = 2, .Radius = 0.4f, .Acceleration = 8}},
            {.data = {.Radius = 0.4f}, .position = {0, 0, 1.6f}, .dead = given.isNeighbourDead}};
        jobs.Schedule(0);
        jobs.Complete();
        return jobs.agents[0].position;
    };
    const Vector3 straight{0, 0, 0.25f};
    EXPECT_EQ(stepOf({}), (Vector3{0.125f, 0, 0.216506f}))
        << "should pass the neighbour along the tangent, at 30 degrees";
    EXPECT_EQ(stepOf({.distanceToPlayer = kAvoidanceEnds - 0.1f}), straight)
        << "agents near the player don't avoid each other";
    EXPECT_EQ(stepOf({.avoids = false}), straight);
    EXPECT_EQ(stepOf({.isNeighbourDead = true}), straight);
    EXPECT_EQ(stepOf({.distanceToPlayer = 9, .distanceToGoal = 0.1f}), (Vector3{0, 0, 0.1f}));
}

TEST_F(CrowdJobsTest, MissingMeshIsReported) {
    ZivIdarIviduve::Get().Init();
    EXPECT_THAT(TakeErrors(), ::testing::ElementsAre(::testing::HasSubstr("No NavMesh Found")));
    EXPECT_FALSE(ZivIdarIviduve::Get().FindLocationWithinRange({}, 5));
}

/// A mesh that consists of a maze of 12 x 12 m, and a square island at x = 30.
class CrowdPathsTest : public GameTest {
protected:
    CrowdPathsTest() {
        Maze maze(12);
        Maze::AddSquare(maze.data, {30, 0, 0}, 2);
        Navigation::Add(std::make_shared<NavMesh>(maze.data));
        finder.Init();
    }

    /// Finds the locations on the mesh from which monsters at these positions start.
    template <size_t N>
    std::array<CrowdLocation, N> FindStarts(const std::array<Vector3, N>& positions) {
        std::array<bool, N> needsLocation;
        needsLocation.fill(true);
        std::array<CrowdLocation, N> starts;
        Jobs::ParallelFor(N, 1,
                          AIAnyPathUpdateSystem::FindLocationJob{starts, positions, needsLocation, finder.Graph()});
        return starts;
    }

    ZivIdarIviduve& finder = ZivIdarIviduve::Get();
};

TEST_F(CrowdPathsTest, EachPathGetsOwnResult) {
    enum { kInMaze, kOnIsland, kOffMesh, kDestroyed, kMonsters };
    const auto starts = FindStarts<kMonsters>({{{1.5f, -0.05f, 0.5f}, {31, 0, 1}, {20, 0, 20}, {9.5f, 0, 11.5f}}});
    std::vector<Ref<AIBoidsPath>> paths;
    for (int i = 0; i < kMonsters; ++i) paths.emplace_back(&SceneObject::Create("Monster").AddComponent<AIBoidsPath>());
    paths[kOnIsland]->HeadStraightFor({7, 7, 7});
    paths[kOffMesh]->HeadStraightFor({7, 7, 7});

    const CrowdLocation goal = finder.FindLocation({1.5f, 0, 8.5f});
    finder.FindMultiPathAsync(starts, goal, paths);
    paths[kDestroyed]->Object().DestroyImmediate();
    finder.CompleteMultiPath();
    EXPECT_EQ(paths[kInMaze]->Points, finder.FindPath(starts[kInMaze], goal).corners);
    ASSERT_GT(paths[kInMaze]->Points.size(), 1u);
    EXPECT_TRUE(Maze::Open(starts[kInMaze].position, paths[kInMaze]->Points.front()));
    EXPECT_TRUE(paths[kOnIsland]->Points.empty()) << "should find no path from an island";
    EXPECT_EQ(paths[kOffMesh]->Points.size(), 1u) << "without a start on the mesh, there should be no search";
}

TEST_F(CrowdPathsTest, RandomPointIsOnMesh) {
    EXPECT_TRUE(finder.FindLocationWithinRange(finder.GetRandomPointOnNavMesh(), 0.01f));
}

}  // namespace Quillory
