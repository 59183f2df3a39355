#include "battle/AISwitchComponent.h"
#include "battle/ActorHelpers.h"
#include "battle/crowd/AIBoidsAgentComponent.h"
#include "battle/crowd/AIBoidsPath.h"
#include "battle/crowd/BoidsSystems.h"
#include "battle/crowd/MassAgent.h"
#include "battle/crowd/meshpaths/AINavPathJobSystem.h"
#include "battle/crowd/meshpaths/AINavPathSystem.h"
#include "battle/crowd/meshpaths/PathUtils.h"
#include "battle/crowd/testing/CrowdTest.h"
#include "battle/movement/RigibodyComponent.h"
#include "battle/movement/VelocityComponent.h"
#include "ecs/world/AIModule.h"
#include "engine/navigation/NavMesh.h"
#include "engine/navigation/Navigation.h"
#include "engine/navigation/testing/Maze.h"

namespace Quillory {

class OtherSteeringTest : public CrowdTest {
protected:
    OtherSteeringTest() {
        EnterHall({0, 0, 2});
        battle->aIModule().GetSingleEntity().aiSwtichComponent()->Switch = true;
        Step();
    }

    static GameEntity& AddBoid(const Vector3& position) {
        GameEntity& boid = CrowdTestScene::AddMonster(position);
        boid.AddComponent<AIBoidsAgentComponent>()->InitAgentComponent(boid);
        boid.AddComponent<RigibodyComponent>()->SetRigidbody(Crowd::AgentOf(boid)->GetComponent<Rigidbody>());
        return boid;
    }

    /// Expects a path with at least one corner that doesn't lead through any wall.
    static void ExpectWayAroundTheWall(const AIBoidsPath& path) {
        ASSERT_GE(path.Points.size(), 3u);
        for (size_t i = 1; i < path.Points.size(); ++i) {
            for (float part = 0; part < 1; part += 0.02f)
                ASSERT_FALSE(CrowdTestScene::IsInWall(Lerp(path.Points[i - 1], path.Points[i], part)));
        }
    }
};

TEST_F(OtherSteeringTest, FlockReachesNearestPlayerKeepsApartAndStops) {
    const Vector3 player{-22, 0, -22};
    battle->localPlayer->AddComponent(IndexOf<TagRoleTypeComponent>);
    MovePlayer(player);
    // The first two start so close to each other that they overlap.
    GameEntity* flock[] = {&AddBoid({-22, 0, -12}), &AddBoid({-21.7f, 0, -12}), &AddBoid({-22, 0, -10})};
    AIBoidsJobSystem steering;
    AIBoidsFollowSystem().FixedExecute();
    constexpr int kStepsPerSecond = 15, kSteps = 8 * kStepsPerSecond, kStepOnTheWay = 20;
    for (int step = 0; step < kSteps; ++step) {
        steering.FixedExecute();
        for (GameEntity* boid : flock) {
            const Vector3 velocity = boid->velocityComponent()->Base_velocity();
            boid->transformComponent()->SetPosition(PositionOf(*boid) + velocity / kStepsPerSecond);
        }
        if (step == kStepOnTheWay) {
            // At first, they were 0.3 m apart. Each of them has a radius of 0.5 m.
            EXPECT_GT(Distance(PositionOf(*flock[0]), PositionOf(*flock[1])), 0.9f) << "should have moved apart";
        }
    }
    for (const GameEntity* boid : flock) EXPECT_LT(Distance(PositionOf(*boid), player), 3);
    // Those that arrive first stop, and may keep the others away from the player.
    const auto hasStopped = [](GameEntity* boid) { return !boid->aiBoidsAgentComponent()->boidsAgent->CanMove(); };
    EXPECT_TRUE(std::ranges::any_of(flock, hasStopped));

    // Two other systems set the destinations: one from the path, the other from the nearest player.
    Crowd::PathOf(*flock[0])->Destination = {3, 0, 4};
    AIDirectPathSystem().FixedExecute();
    EXPECT_EQ(flock[0]->aiBoidsAgentComponent()->Destination(), (Vector2{3, 4}));
    AIAgentsTargetSystem().FixedExecute();
    EXPECT_EQ(Crowd::AgentOf(*flock[1])->Destination, player);
}

TEST_F(OtherSteeringTest, ImmediateSearchLeadsAroundWall) {
    const GameEntity& monster = CrowdTestScene::AddMonster(Navigation::Locate({1, 0, 14}).position);
    AINavPathSystem paths;
    paths.SetUp();
    paths.FixedExecute();
    ExpectWayAroundTheWall(*Crowd::PathOf(monster));
    EXPECT_EQ(Crowd::AgentOf(monster)->Destination, Crowd::PathOf(monster)->Points[1])
        << "the first corner is the monster's own position";

    // A path with more than 255 corners is rejected, and the old one is kept.
    Crowd::PathOf(monster)->InitFromNavPath({.corners = std::vector<Vector3>(256)});
    EXPECT_THAT(TakeErrors(), ::testing::ElementsAre("AI NavMeshPath overflow !!! 256"));
    ExpectWayAroundTheWall(*Crowd::PathOf(monster));
}

TEST_F(OtherSteeringTest, SearchesInJobsQueueShareCacheAndGiveUpEventually) {
    // Both start in the same square metre, so they share a path in the cache.
    const GameEntity& first = CrowdTestScene::AddMonster({1.4f, 0, 14.9f});
    const GameEntity& second = CrowdTestScene::AddMonster({1.9f, 0, 14.1f});
    AINavPathJobSystem paths;
    // Search for one path at a time, and so slowly that the search takes several steps.
    paths.MaxQueries = 1;
    paths.MaxIterations = 2;
    paths.SetUp();
    paths.FixedExecute();
    paths.FixedExecute();
    EXPECT_EQ(paths.PendingCount(), 1u) << "the second request should wait";
    for (int step = 0; step < 40; ++step) paths.FixedExecute();
    EXPECT_EQ(paths.CachedCount(), 1u);
    ExpectWayAroundTheWall(*Crowd::PathOf(first));
    EXPECT_EQ(Crowd::PathOf(second)->Points, Crowd::PathOf(first)->Points);

    // A search that starts off the mesh fails. Each time, the system doubles the limit of 512 and tries again. After
    // seven times, the limit can't be raised further, and the system gives up.
    const int32_t firstLimit = paths.MaxPathSize;
    const Vector3 offMesh{500, 0, 0}, goal{1, 0, 1};
    paths.RequestPath(first.Index(), offMesh, goal, *Crowd::PathOf(first));
    paths.UpdatePathQueryAsync();
    EXPECT_EQ(paths.MaxPathSize, 2 * firstLimit);
    for (int step = 0; step < 9; ++step) paths.UpdatePathQueryAsync();
    EXPECT_EQ(paths.PendingCount(), 0u);
    EXPECT_EQ(Crowd::PathOf(first)->Destination, Vector3())
        << "should be reset, so that the monster requests a path again in the next step";
    paths.TearDown();
}

TEST(PathUtilsTest, StraightPathIsAsShortAsLibraryPath) {
    using PathUtils::FindStraightPath;
    const auto lengthOf = [](const std::vector<Vector3>& path) {
        float length = 0;
        for (size_t i = 1; i < path.size(); ++i) length += Distance(path[i - 1], path[i]);
        return length;
    };
    Maze maze(24);
    maze.data.Weld();
    const auto mesh = std::make_shared<const NavMesh>(maze.data);
    NavMeshQuery query(mesh);
    const NavLocation from = mesh->NearestInRadius({1.3f, 0, 0.6f}, 1);
    constexpr size_t kMaxCorners = 64;
    for (const Vector3& goal : {Vector3{20.4f, 0, 23.3f}, {2.7f, 0, 16.2f}, {11.1f, 0, 8.7f}}) {
        // The corridor: the polygons between the start and the goal.
        query.BeginFindPath(from, mesh->NearestInRadius(goal, 1));
        ASSERT_EQ(query.UpdateFindPath(9999), NavSearchStatus::Success);
        const auto corridor = query.EndFindPath();

        const auto corners = FindStraightPath(*mesh, from.position, goal, corridor, kMaxCorners).value();
        EXPECT_EQ(corners.back().location.position, goal);
        EXPECT_EQ(corners.back().flags, StraightPathFlags::End);
        std::vector<Vector3> path;
        for (const StraightPathCorner& corner : corners) path.push_back(corner.location.position);
        for (size_t i = 1; i < path.size(); ++i) EXPECT_TRUE(Maze::Open(path[i - 1], path[i]));

        EXPECT_EQ(FindStraightPath(*mesh, from.position, goal, corridor, 2)->size(), 2u)
            << "should stop at the maximum number of corners";
        const Vector3 inSamePolygon{1.4f, 0, 0.6f};
        EXPECT_EQ(FindStraightPath(*mesh, from.position, inSamePolygon, corridor.first(1), kMaxCorners)->size(), 1u)
            << "should not have more corners than the corridor has polygons";

        NavPath library;
        query.FindPath(from, mesh->NearestInRadius(goal, 1), {}, library);
        EXPECT_NEAR(lengthOf(path), lengthOf(library.corners), 0.01f);
    }
    constexpr std::array<NavPolygon, 1> kInvalidCorridor{0};
    EXPECT_FALSE(FindStraightPath(*mesh, {}, {}, kInvalidCorridor, kMaxCorners));
}

}  // namespace Quillory
