#include "battle/ActorHelpers.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/crowd/AIAnyPathUpdateSystem.h"
#include "battle/crowd/AIMassAgentComponent.h"
#include "battle/crowd/FollowJobs.h"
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
    static std::vector<Vector3> MonsterPositions() {
        std::vector<Vector3> positions;
        for (const GameEntity* monster : Monsters()) positions.push_back(PositionOf(*monster));
        return positions;
    }

    /// Returns the monsters' positions after a chase of `steps` steps, each with `frames` frames.
    std::vector<Vector3> Chase(int monsters, int steps, int frames) {
        EnterHall();
        for (int i = 0; i < monsters; ++i) CrowdTestScene::AddMonster(CrowdTestScene::StartOf(i) - Vector3{0, 0, 16});
        for (int step = 0; step < steps; ++step) {
            MovePlayer(CrowdTestScene::PlayerAt(static_cast<float>(step) / 15));
            RunFrames(frames, Time::FixedDeltaTime() / static_cast<float>(frames));
        }
        return MonsterPositions();
    }
};

TEST_F(CrowdMovementTest, CrowdReachesMovingPlayerAroundWallsAndKeepsApart) {
    Jobs::UseThreads(true);
    EnterHall();
    for (int i = 0; i < 300; ++i) CrowdTestScene::AddMonster(CrowdTestScene::StartOf(i));
    Vector3 player = {0, 0, -2};
    const auto isFar = [&](const Vector3& position) { return Distance(position, player) > 10; };
    for (int step = 0; std::ranges::any_of(MonsterPositions(), isFar); ++step) {
        ASSERT_LT(step, 600);
        MovePlayer(player = CrowdTestScene::PlayerAt(static_cast<float>(step) / 15));
        Step();
        const std::vector<Vector3> positions = MonsterPositions();
        ASSERT_TRUE(std::ranges::none_of(positions, CrowdTestScene::IsInWall)) << step;
        if (step != 75) continue;
        const auto isSqueezed = [&](const Vector3& one) {
            return std::ranges::count_if(positions, [&](const Vector3& other) { return Distance(one, other) < 0.4f; }) >
                   1;
        };
        EXPECT_LT(std::ranges::count_if(positions, isSqueezed), 15)
            << "only monsters at the ends of walls may be crowded";
    }
    for (const GameEntity* monster : Monsters())
        ASSERT_LT(Distance(monster->renderTransformComponent()->GetPosition(), PositionOf(*monster)), 0.7f);

    // End the battle while the path search and the follow jobs are still running.
    MovePlayer({-20, 0, 20});
    battle->world().FixedExecuteSystems();
    ASSERT_TRUE(PVE2GamePlayConstant::Get().IsAgentFollowSystemInFlight);
    battle->DestoryAll();
    ZivIdarIviduve::Get().Clear();
    EXPECT_FALSE(PVE2GamePlayConstant::Get().IsAgentFollowSystemInFlight);
}

TEST_F(CrowdMovementTest, ThreadsAndFrameRateDontChangeResult) {
    Time::SetFixedDeltaTime(1.0f / 16);
    const std::vector<Vector3> alone = Chase(80, 45, 1);
    EXPECT_GT(Distance(alone[20], CrowdTestScene::StartOf(20) - Vector3{0, 0, 16}), 3);
    Jobs::UseThreads(true);
    const std::vector<Vector3> threaded = Chase(80, 45, 1);
    EXPECT_EQ(std::memcmp(alone.data(), threaded.data(), alone.size() * sizeof(Vector3)), 0);
    EXPECT_EQ(Chase(80, 45, 4), alone);
}

TEST_F(CrowdMovementTest, MonsterRunsWhenCloserAndNeverTurnsBack) {
    EnterHall();
    const GameEntity& monster = CrowdTestScene::AddMonster({25, 0, 25});
    float maxStep = 0;
    for (int step = 0; PositionOf(monster).z > 1; ++step) {
        ASSERT_LT(step, 130);
        MovePlayer({25 + 0.2f * static_cast<float>(step % 2), 0, 0});
        const Vector3 before = PositionOf(monster);
        Step();
        const float distance = Distance(PositionOf(monster), before);
        ASSERT_LE(PositionOf(monster).z, before.z + 1e-4f) << step;
        if (step == 30) {
            EXPECT_NEAR(distance * 15, 3, 0.02f);
        }
        maxStep = std::max(maxStep, distance);
    }
    EXPECT_NEAR(maxStep * 15, 4.5f, 0.02f);
}

TEST_F(CrowdMovementTest, ReusedModelIgnoresResultsOfOldMonster) {
    EnterHall();
    GameEntity& old = CrowdTestScene::AddMonster({0, 0, 12});
    const MassAgent* model = Crowd::AgentOf(old);
    Step(5);
    MovePlayer({1, 0, -2});
    battle->world().FixedExecuteSystems();
    old.Destroy();
    const GameEntity& next = CrowdTestScene::AddMonster({20, 0, -20});
    ASSERT_EQ(Crowd::AgentOf(next), model);
    battle->world().Cleanup();
    EXPECT_EQ(PositionOf(next), (Vector3{20, 0, -20}));
    EXPECT_EQ(model->Velocity, Vector3());
    EXPECT_TRUE(Crowd::PathOf(next)->Points.empty());
}

TEST_F(CrowdMovementTest, ParkedAndPushedMonstersStayAndPathsSurvivePlayerOffMesh) {
    EnterHall();
    const GameEntity& parked = CrowdTestScene::AddMonster(Crowd::kParked);
    const GameEntity& punched = CrowdTestScene::AddMonster({5, 0, 0});
    const GameEntity& walker = CrowdTestScene::AddMonster({0, 0, 14});
    punched.aiMassAgentComponent()->massActionState = MassActionState::UPDATE;
    punched.aiMassAgentComponent()->EnablePunckBack = true;
    Step(10);
    EXPECT_EQ(PositionOf(parked), Crowd::kParked);
    EXPECT_EQ(PositionOf(punched), (Vector3{5, 0, 0}));
    EXPECT_GE(Crowd::PathOf(walker)->Points.size(), 2u);

    TakeWarnings();
    MovePlayer({0, 3, -2});
    Step();
    EXPECT_THAT(TakeWarnings(), ::testing::Contains(::testing::HasSubstr("FindPath Abort Player Pos Invalid")));
    EXPECT_EQ(Crowd::PathOf(walker)->Destination, (Vector3{0, 0, -2}));
}

TEST_F(CrowdMovementTest, SteeringDoesNotAllocateInSteadyState) {
    Chase(60, 30, 1);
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
    EXPECT_NE(MonsterPositions(), before);
}

TEST_F(CrowdMovementTest, OnlyFiveHundredModelsFollowTheirMonsters) {
    EnterHall();
    for (int i = 0; i < 500; ++i) CrowdTestScene::AddMonster(Crowd::kParked);
    const GameEntity& late = CrowdTestScene::AddMonster({10, 0, 20});
    Monsters().front()->AddComponent(IndexOf<PVE2MonsterFallingComponent>);
    const GameEntity& lucky = CrowdTestScene::AddMonster({-10, 0, 20});
    Step(6);
    EXPECT_EQ(late.renderTransformComponent()->GetPosition(), (Vector3{10, 0, 20}));
    EXPECT_LT(lucky.renderTransformComponent()->GetPosition().z, 19.8f);
}

using CrowdJobsTest = GameTest;

TEST_F(CrowdJobsTest, AgentAvoidsNeighbourOnlyAwayFromPlayer) {
    const auto stepOf = [](float fromPlayer, bool avoids, bool neighbourDead, float goal = 10) {
        FollowJobs jobs;
        jobs.deltaTime = 0.125f;
        jobs.avoids = avoids;
        jobs.playerPos = {0, 0, fromPlayer};
        jobs.agents = {{.data = {.Destination = {0, 0, goal}, .Speed = 2, .Radius = 0.4f, .Acceleration = 8}},
                       {.data = {.Radius = 0.4f}, .position = {0, 0, 1.6f}, .dead = neighbourDead}};
        jobs.Schedule(0);
        jobs.Complete();
        return jobs.agents[0].position;
    };
    const Vector3 straight{0, 0, 0.25f};
    EXPECT_EQ(stepOf(2.1f, true, false), (Vector3{0.125f, 0, 0.216506f}))
        << "should pass the neighbour along the tangent, at 30 degrees";
    EXPECT_EQ(stepOf(1.9f, true, false), straight);
    EXPECT_EQ(stepOf(2.1f, false, false), straight);
    EXPECT_EQ(stepOf(2.1f, true, true), straight);
    EXPECT_EQ(stepOf(9, true, false, 0.1f), (Vector3{0, 0, 0.1f}));
}

TEST_F(CrowdJobsTest, EachPathGetsOwnResultAndMissingMeshIsReported) {
    ZivIdarIviduve::Get().Init();
    EXPECT_THAT(TakeErrors(), ::testing::ElementsAre(::testing::HasSubstr("No NavMesh Found")));
    EXPECT_FALSE(ZivIdarIviduve::Get().FindLocationWithinRange({}, 5));

    Maze maze(12);
    Maze::AddSquare(maze.data, {30, 0, 0}, 2);
    Navigation::Add(std::make_shared<NavMesh>(maze.data));
    ZivIdarIviduve& finder = ZivIdarIviduve::Get();
    finder.Init();
    const Vector3 positions[] = {{1.5f, -0.05f, 0.5f}, {31, 0, 1}, {20, 0, 20}, {9.5f, 0, 11.5f}};
    const bool valid[] = {true, true, true, true};
    CrowdLocation starts[4];
    Jobs::ParallelFor(4, 1, AIAnyPathUpdateSystem::FindLocationJob{starts, positions, valid, finder.Graph()});
    std::vector<Ref<AIBoidsPath>> paths;
    for (int i = 0; i < 4; ++i) paths.emplace_back(&SceneObject::Create("Monster").AddComponent<AIBoidsPath>());
    for (const int i : {1, 2}) paths[i]->HeadStraightFor({7, 7, 7});

    const CrowdLocation goal = finder.FindLocation({1.5f, 0, 8.5f});
    finder.FindMultiPathAsync(starts, goal, paths);
    paths[3]->Object().DestroyImmediate();
    finder.CompleteMultiPath();
    EXPECT_EQ(paths[0]->Points, finder.FindPath(starts[0], goal).corners);
    ASSERT_GT(paths[0]->Points.size(), 1u);
    EXPECT_TRUE(Maze::Open(starts[0].position, paths[0]->Points.front()));
    EXPECT_TRUE(paths[1]->Points.empty()) << "should find no path from an island";
    EXPECT_EQ(paths[2]->Points.size(), 1u) << "should keep its path if it starts off the mesh";
    EXPECT_TRUE(finder.FindLocationWithinRange(finder.GetRandomPointOnNavMesh(), 0.01f));
}

}  // namespace Quillory
