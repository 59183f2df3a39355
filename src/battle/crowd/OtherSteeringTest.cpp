/*
 * Tests how monsters are steered as a flock, how they get paths around walls, and how a corridor
 * of polygons becomes a list of corners. The first fixture places monsters in a hall. Its tests
 * create the systems themselves and call them step by step, so each test decides which system runs
 * when, and then reads the results from the monsters' components. The second fixture needs no
 * battle: it builds a maze and its navigation mesh, lets a query find the corridor, and passes
 * this to `PathUtils`.
 */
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
    // The switch is set before `Step`, so that this first step already runs with it on.
    OtherSteeringTest() {
        EnterHall({0, 0, 2});
        battle->aIModule().GetSingleEntity().aiSwtichComponent()->Switch = true;
        Step();
    }

    // The order matters: `AddMonster` must come first, because the rigidbody is taken from the
    // model to which the monster's `MassAgent` is attached.
    static GameEntity& AddBoid(const Vector3& position) {
        GameEntity& boid = CrowdTestScene::AddMonster(position);
        boid.AddComponent<AIBoidsAgentComponent>()->InitAgentComponent(boid);
        boid.AddComponent<RigibodyComponent>()->SetRigidbody(Crowd::AgentOf(boid)->GetComponent<Rigidbody>());
        return boid;
    }

    /// Places the local player, and marks it as a player, so that the monsters find it.
    void PlacePlayer(const Vector3& position) {
        battle->localPlayer->AddComponent(IndexOf<TagRoleTypeComponent>);
        MovePlayer(position);
    }

    /// Moves the flock with the velocities that the system sets.
    static void SteerFor(float seconds, AIBoidsJobSystem& steering, std::span<GameEntity* const> flock) {
        constexpr float kStepsPerSecond = 15;
        // Rounds to the nearest step, because 1.4f and similar values aren't exact in binary. 1.4
        // s gives 21 steps and 6.6 s gives 99; cutting off the fraction could lose a step.
        const auto steps = std::lround(seconds * kStepsPerSecond);
        for (int step = 0; step < steps; ++step) {
            steering.FixedExecute();
            for (GameEntity* boid : flock) {
                const Vector3 velocity = boid->velocityComponent()->Base_velocity();
                // The test moves the monsters itself, by 1/15 of the velocity per step. The next
                // `FixedExecute` therefore sees the new positions of the whole flock.
                boid->transformComponent()->SetPosition(PositionOf(*boid) + velocity / kStepsPerSecond);
            }
        }
    }

    /// Expects a path with at least one corner that doesn't lead through any wall.
    static void ExpectWayAroundTheWall(const AIBoidsPath& path) {
        // Start, one corner and goal make three points. A failed `ASSERT` only leaves this helper,
        // not the test that calls it.
        ASSERT_GE(path.Points.size(), 3u);
        for (size_t i = 1; i < path.Points.size(); ++i) {
            // Checks about 50 points on each section, so on a section of 10 m they are 0.2 m
            // apart. The end of a section is checked as the start of the next one.
            for (float part = 0; part < 1; part += 0.02f)
                ASSERT_FALSE(CrowdTestScene::IsInWall(Lerp(path.Points[i - 1], path.Points[i], part)));
        }
    }
};

TEST_F(OtherSteeringTest, FlockReachesNearestPlayerKeepsApartAndStops) {
    const Vector3 player{-22, 0, -22};
    PlacePlayer(player);
    // The first two start so close to each other that they overlap: each of them has a radius of 0.5 m.
    GameEntity &first = AddBoid({-22, 0, -12}), &second = AddBoid({-21.7f, 0, -12}), &third = AddBoid({-22, 0, -10});
    GameEntity* flock[] = {&first, &second, &third};
    AIBoidsFollowSystem().FixedExecute();
    AIBoidsJobSystem steering;
    SteerFor(1.4f, steering, flock);
    // They started 0.3 m apart. The limit is slightly below 1 m, the sum of both radii, so a small
    // overlap is still accepted.
    EXPECT_GT(Distance(PositionOf(first), PositionOf(second)), 0.9f) << "should have moved apart";

    // With the 21 steps above, this makes 120 steps or 8 s. The farthest monster starts 12 m from
    // the player, so it must come at least 9 m closer.
    SteerFor(6.6f, steering, flock);
    for (const GameEntity* boid : flock) EXPECT_LT(Distance(PositionOf(*boid), player), 3);
    // Those that arrive first stop, and may keep the others away from the player.
    const auto hasStopped = [](GameEntity* boid) { return !boid->aiBoidsAgentComponent()->boidsAgent->CanMove(); };
    EXPECT_TRUE(std::ranges::any_of(flock, hasStopped));
}

TEST_F(OtherSteeringTest, PathOrNearestPlayerSetsDestination) {
    const Vector3 player{-22, 0, -22};
    PlacePlayer(player);
    GameEntity& boid = AddBoid({-22, 0, -12});
    Crowd::PathOf(boid)->Destination = {3, 0, 4};
    AIDirectPathSystem().FixedExecute();
    // The flock moves in the horizontal plane: x and z of the path's destination become x and y
    // here.
    EXPECT_EQ(boid.aiBoidsAgentComponent()->Destination(), (Vector2{3, 4}));
    AIAgentsTargetSystem().FixedExecute();
    // This destination belongs to the `MassAgent`, not to the boid component checked above, and is
    // the player's position rather than the end of the path.
    EXPECT_EQ(Crowd::AgentOf(boid)->Destination, player);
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

TEST_F(OtherSteeringTest, SearchesInJobsQueueAndShareCache) {
    // Both start in the same square metre, so they share a path in the cache.
    const GameEntity& first = CrowdTestScene::AddMonster({1.4f, 0, 14.9f});
    // Rounded down, both positions give (1, 14). Rounded to the nearest metre, they would give (1,
    // 15) and (2, 14), and would not share a path.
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
    // Compares the first point too: the second monster gets the path exactly as it was found for
    // the first, although it stands elsewhere.
    EXPECT_EQ(Crowd::PathOf(second)->Points, Crowd::PathOf(first)->Points);
    paths.TearDown();
}

TEST_F(OtherSteeringTest, FailedSearchIsRepeatedWithHigherLimitUntilItIsGivenUp) {
    const GameEntity& monster = CrowdTestScene::AddMonster({1.4f, 0, 14.9f});
    const Vector3 offMesh{500, 0, 0}, goal{1, 0, 1};
    Crowd::PathOf(monster)->Destination = goal;
    AINavPathJobSystem paths;
    paths.SetUp();
    const int32_t firstLimit = paths.MaxPathSize;
    // Requests the path directly, because the start must be a point off the mesh, from which no
    // search can succeed, instead of the monster's own position.
    paths.RequestPath(monster.Index(), offMesh, goal, *Crowd::PathOf(monster));
    paths.UpdatePathQueryAsync();
    // The failed request goes back into the queue, and the limit is doubled for the next attempt.
    EXPECT_EQ(paths.MaxPathSize, 2 * firstLimit);
    EXPECT_EQ(paths.PendingCount(), 1u);

    // After seven times, the limit can't be raised further.
    for (int step = 0; step < 9; ++step) paths.UpdatePathQueryAsync();
    EXPECT_EQ(paths.PendingCount(), 0u);
    EXPECT_EQ(Crowd::PathOf(monster)->Destination, Vector3())
        << "should be reset, so that the monster requests a path again in the next step";
    paths.TearDown();
}

/// Paths through a maze of 24 x 24 m.
class PathUtilsTest : public ::testing::Test {
protected:
    static constexpr size_t kMaxCorners = 64;
    static constexpr Vector3 kGoals[] = {{20.4f, 0, 23.3f}, {2.7f, 0, 16.2f}, {11.1f, 0, 8.7f}};

    PathUtilsTest() {
        Maze maze(24);
        maze.data.Weld();
        mesh = std::make_shared<const NavMesh>(maze.data);
        query.emplace(mesh);
        start = mesh->NearestInRadius({1.3f, 0, 0.6f}, 1);
    }

    /// Returns the polygons between the start and the goal.
    std::vector<NavPolygon> CorridorTo(const Vector3& goal) {
        query->BeginFindPath(start, mesh->NearestInRadius(goal, 1));
        // One call with this many iterations must finish the search. `ASSERT_EQ` can't be used
        // here, because it needs a function that returns nothing.
        EXPECT_EQ(query->UpdateFindPath(9999), NavSearchStatus::Success);
        const auto corridor = query->EndFindPath();
        return {corridor.begin(), corridor.end()};
    }
    static float LengthOf(const std::vector<Vector3>& path) {
        float length = 0;
        for (size_t i = 1; i < path.size(); ++i) length += Distance(path[i - 1], path[i]);
        return length;
    }

    std::shared_ptr<const NavMesh> mesh;
    // Optional, because the query can only be created once the constructor has built the mesh.
    std::optional<NavMeshQuery> query;
    NavLocation start;
};

TEST_F(PathUtilsTest, StraightPathIsAsShortAsLibraryPath) {
    for (const Vector3& goal : kGoals) {
        const auto corners =
            PathUtils::FindStraightPath(*mesh, start.position, goal, CorridorTo(goal), kMaxCorners).value();
        EXPECT_EQ(corners.back().location.position, goal);
        EXPECT_EQ(corners.back().flags, StraightPathFlags::End);
        std::vector<Vector3> path;
        for (const StraightPathCorner& corner : corners) path.push_back(corner.location.position);
        for (size_t i = 1; i < path.size(); ++i) EXPECT_TRUE(Maze::Open(path[i - 1], path[i]));

        NavPath library;
        query->FindPath(start, mesh->NearestInRadius(goal, 1), {}, library);
        // Compares lengths instead of corners, so the two paths may differ in their points as long
        // as neither is a detour.
        EXPECT_NEAR(LengthOf(path), LengthOf(library.corners), 0.01f);
    }
}

TEST_F(PathUtilsTest, StraightPathHasLimitedNumberOfCorners) {
    const Vector3 inFirstPolygon{1.4f, 0, 0.6f};
    for (const Vector3& goal : kGoals) {
        const std::vector<NavPolygon> corridor = CorridorTo(goal);
        EXPECT_EQ(PathUtils::FindStraightPath(*mesh, start.position, goal, corridor, /*maxCount=*/2)->size(), 2u);
        const std::span firstPolygon(corridor.data(), 1);
        const auto path = PathUtils::FindStraightPath(*mesh, start.position, inFirstPolygon, firstPolygon, kMaxCorners);
        // Start and goal are 0.1 m apart in the same polygon. `kMaxCorners` would allow 64
        // corners, so it is the corridor's single polygon that limits the path to one.
        EXPECT_EQ(path->size(), 1u) << "should not have more corners than the corridor has polygons";
    }
}

TEST_F(PathUtilsTest, InvalidCorridorHasNoPath) {
    constexpr std::array<NavPolygon, 1> kInvalidCorridor{0};
    // The result is an empty optional, not an empty list of corners.
    EXPECT_FALSE(PathUtils::FindStraightPath(*mesh, {}, {}, kInvalidCorridor, kMaxCorners));
}

}  // namespace Quillory
