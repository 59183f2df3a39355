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

    static void ExpectWayAroundTheWall(const AIBoidsPath& path) {
        ASSERT_GE(path.Points.size(), 3u);
        for (size_t i = 1; i < path.Points.size(); ++i) {
            for (float part = 0; part < 1; part += 0.02f)
                ASSERT_FALSE(CrowdTestScene::IsInWall(Lerp(path.Points[i - 1], path.Points[i], part)));
        }
    }
};

TEST_F(OtherSteeringTest, FlockReachesNearestPlayerKeepsApartAndStops) {
    battle->localPlayer->AddComponent(IndexOf<TagRoleTypeComponent>);
    MovePlayer({-22, 0, -22});
    GameEntity* flock[] = {&AddBoid({-22, 0, -12}), &AddBoid({-21.7f, 0, -12}), &AddBoid({-22, 0, -10})};
    AIBoidsJobSystem steering;
    AIBoidsFollowSystem().FixedExecute();
    for (int step = 0; step < 120; ++step) {
        steering.FixedExecute();
        for (GameEntity* boid : flock)
            boid->transformComponent()->SetPosition(PositionOf(*boid) +
                                                    boid->velocityComponent()->Base_velocity() / 15);
        if (step == 20) {
            EXPECT_GT(Distance(PositionOf(*flock[0]), PositionOf(*flock[1])), 0.9f);
        }
    }
    for (const GameEntity* boid : flock) EXPECT_LT(Distance(PositionOf(*boid), {-22, 0, -22}), 3);
    EXPECT_TRUE(std::ranges::any_of(
        flock, [](GameEntity* boid) { return !boid->aiBoidsAgentComponent()->boidsAgent->CanMove(); }));

    Crowd::PathOf(*flock[0])->Destination = {3, 0, 4};
    AIDirectPathSystem().FixedExecute();
    EXPECT_EQ(flock[0]->aiBoidsAgentComponent()->Destination(), (Vector2{3, 4}));
    AIAgentsTargetSystem().FixedExecute();
    EXPECT_EQ(Crowd::AgentOf(*flock[1])->Destination, (Vector3{-22, 0, -22}));
}

TEST_F(OtherSteeringTest, ImmediateSearchLeadsAroundWall) {
    const GameEntity& monster = CrowdTestScene::AddMonster(Navigation::Locate({1, 0, 14}).position);
    AINavPathSystem paths;
    paths.SetUp();
    paths.FixedExecute();
    ExpectWayAroundTheWall(*Crowd::PathOf(monster));
    EXPECT_EQ(Crowd::AgentOf(monster)->Destination, Crowd::PathOf(monster)->Points[1]);

    Crowd::PathOf(monster)->InitFromNavPath({.corners = std::vector<Vector3>(256)});
    EXPECT_THAT(TakeErrors(), ::testing::ElementsAre("AI NavMeshPath overflow !!! 256"));
    ExpectWayAroundTheWall(*Crowd::PathOf(monster));
}

TEST_F(OtherSteeringTest, SearchesInJobsQueueShareCacheAndGiveUpEventually) {
    const GameEntity& first = CrowdTestScene::AddMonster({1.4f, 0, 14.9f});
    const GameEntity& second = CrowdTestScene::AddMonster({1.9f, 0, 14.1f});
    AINavPathJobSystem paths;
    paths.MaxQueries = 1;
    paths.MaxIterations = 2;
    paths.SetUp();
    paths.FixedExecute();
    paths.FixedExecute();
    EXPECT_EQ(paths.PendingCount(), 1u);
    for (int step = 0; step < 40; ++step) paths.FixedExecute();
    EXPECT_EQ(paths.CachedCount(), 1u);
    ExpectWayAroundTheWall(*Crowd::PathOf(first));
    EXPECT_EQ(Crowd::PathOf(second)->Points, Crowd::PathOf(first)->Points);

    paths.RequestPath(first.Index(), {500, 0, 0}, {}, *Crowd::PathOf(first));
    paths.UpdatePathQueryAsync();
    EXPECT_EQ(paths.MaxPathSize, 1024);
    for (int step = 0; step < 9; ++step) paths.UpdatePathQueryAsync();
    EXPECT_EQ(paths.PendingCount(), 0u);
    EXPECT_EQ(Crowd::PathOf(first)->Destination, Vector3());
    paths.TearDown();
}

TEST(PathUtilsTest, PulledStringIsAsShortAsLibraryPath) {
    Maze maze(24);
    maze.data.Weld();
    const auto mesh = std::make_shared<const NavMesh>(maze.data);
    NavMeshQuery query(mesh);
    const NavLocation from = mesh->NearestInRadius({1.3f, 0, 0.6f}, 1);
    for (const Vector3& goal : {Vector3{20.4f, 0, 23.3f}, {2.7f, 0, 16.2f}, {11.1f, 0, 8.7f}}) {
        query.BeginFindPath(from, mesh->NearestInRadius(goal, 1));
        ASSERT_EQ(query.UpdateFindPath(9999), NavSearchStatus::Success);
        const auto corridor = query.EndFindPath();
        const auto corners = PathUtils::FindStraightPath(*mesh, from.position, goal, corridor, 64).value();
        EXPECT_EQ(corners.back().location.position, goal);
        EXPECT_EQ(corners.back().flags, StraightPathFlags::End);
        float length = 0, expected = 0;
        for (size_t i = 1; i < corners.size(); ++i) {
            EXPECT_TRUE(Maze::Open(corners[i - 1].location.position, corners[i].location.position));
            length += Distance(corners[i - 1].location.position, corners[i].location.position);
        }
        EXPECT_EQ(PathUtils::FindStraightPath(*mesh, from.position, goal, corridor, 2)->size(), 2u);
        EXPECT_EQ(PathUtils::FindStraightPath(*mesh, from.position, {1.4f, 0, 0.6f}, corridor.first(1), 64)->size(),
                  1u);
        NavPath library;
        query.FindPath(from, mesh->NearestInRadius(goal, 1), {}, library);
        for (size_t i = 1; i < library.corners.size(); ++i)
            expected += Distance(library.corners[i - 1], library.corners[i]);
        EXPECT_NEAR(length, expected, 0.01f);
    }
    EXPECT_FALSE(PathUtils::FindStraightPath(*mesh, {}, {}, std::array<NavPolygon, 1>{0}, 8));
}

}  // namespace Quillory
