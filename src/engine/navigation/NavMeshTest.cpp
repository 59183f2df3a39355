#include "engine/navigation/NavMesh.h"

#include <random>

#include "engine/jobs/Jobs.h"
#include "engine/navigation/CrowdGraph.h"
#include "engine/navigation/FreeDirectionFinder.h"
#include "engine/navigation/NavMeshQuery.h"
#include "engine/navigation/testing/Maze.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

class NavMeshTest : public GameTest {
protected:
    float RandomBetween(float from, float to) { return std::uniform_real_distribution(from, to)(random); }

    std::mt19937 random{3};
};

TEST_F(NavMeshTest, NearestPointsStayInTheirBoxAndOnTheirFloor) {
    // Two floors at y = 0 and y = 1, a square far away, and a triangle.
    NavMeshData data;
    for (const float y : {0.0f, 1.0f}) Maze::AddSquare(data, {0, y, 0}, 4);
    Maze::AddSquare(data, {2000, 0, 2000}, 4);
    const uint32_t corner = data.vertices.size();
    data.vertices.insert(data.vertices.end(), {{10, 0, 0}, {10, 0, 20}, {30, 0, 0}});
    data.indices.insert(data.indices.end(), {corner, corner + 1, corner + 2});
    data.Weld();
    const NavMesh mesh(data);
    const std::optional<Vector3> none;
    const auto found = [](const NavLocation& location) {
        return location ? std::optional(location.position) : std::nullopt;
    };
    // `NearestInBox` expects the centre of the box and half its size.
    EXPECT_EQ(found(mesh.NearestInBox({1, 0.8f, 1}, {2, 2, 2})), (Vector3{1, 1, 1}));
    EXPECT_EQ(found(mesh.NearestInBox({1, 0.4f, 2}, {0, 1, 0})), (Vector3{1, 0, 2})) << "the box is a vertical line";
    EXPECT_EQ(found(mesh.NearestInBox({1, 1.6f, 1}, {0.5f, 0.5f, 0.5f})), none);
    EXPECT_EQ(found(mesh.NearestInBox({24, 0, 14}, {0.5f, 0.5f, 0.5f})), none)
        << "the point is inside the triangle's bounds, but not above the triangle";

    // The corner of the floors at the origin is 5 m away from (-3, 0, -4).
    EXPECT_EQ(found(mesh.NearestInRadius({-3, 0, -4}, 4.9f)), none);
    EXPECT_EQ(found(mesh.NearestInRadius({-3, 0, -4}, 5)), Vector3());
    EXPECT_EQ(found(mesh.NearestInRadius({7, 0, 8}, 2.9f)), none) << "the triangle, at x = 10, is 3 m away";
    EXPECT_EQ(found(mesh.NearestInRadius({1e7f, 0, 1e7f}, INFINITY)).has_value(), true);
    EXPECT_EQ(found(mesh.NearestInRadius({std::nanf(""), 0, 0}, 5)), none);
    EXPECT_EQ(found(mesh.NearestInRadius({1e30f, 0, 0}, INFINITY)), none) << "the squared distance overflows";

    EXPECT_EQ(found(mesh.Below({1, 0.9f, 1})), (Vector3{1, 0, 1})) << "the upper floor isn't below this point";
    EXPECT_EQ(found(mesh.Below({2001.25f, 50, 2003})), (Vector3{2001.25f, 0, 2003}));
    EXPECT_EQ(found(mesh.Below({1, -0.1f, 1})), none);
}

TEST_F(NavMeshTest, StepwiseSearchReturnsCorridorClearOfWalls) {
    const Maze maze(30);
    NavMeshData data = maze.data;
    data.Weld();
    const auto mesh = std::make_shared<const NavMesh>(data);
    NavMeshQuery query(mesh);
    EXPECT_EQ(query.BeginFindPath(/*from=*/{}, mesh->Below({0.5f, 1, 0.5f})), NavSearchStatus::InvalidParam);
    EXPECT_EQ(query.UpdateFindPath(/*iterations=*/10), NavSearchStatus::Failure) << "no search has begun";

    // Search from one corner of the maze to the opposite one.
    const NavLocation from = mesh->Below({0.5f, 1, 0.5f}), to = mesh->Below({29.5f, 1, 29.5f});
    // Each step only checks a few polygons, so the search needs several steps.
    int steps = 0;
    for (auto status = query.BeginFindPath(from, to); status == NavSearchStatus::InProgress; ++steps)
        status = query.UpdateFindPath(/*iterations=*/10);
    EXPECT_GT(steps, 3);
    const auto corridor = query.EndFindPath();
    ASSERT_FALSE(corridor.empty());
    EXPECT_EQ(std::pair(corridor.front(), corridor.back()), std::pair(from.polygon, to.polygon));
    // Walk through the middle of each portal, which is the edge between two polygons.
    Vector3 before = from.position;
    for (size_t i = 1; i < corridor.size(); ++i) {
        const auto [left, right] = mesh->Portal(corridor[i - 1], corridor[i]).value();
        EXPECT_GE(Cross(left - before, right - before).y, -1e-4f) << "the left end should come first";
        EXPECT_TRUE(maze.Open(before, (left + right) / 2));
        before = (left + right) / 2;
    }
    EXPECT_FALSE(mesh->Portal(corridor.front(), corridor.back())) << "these polygons aren't neighbours";
    EXPECT_FALSE(NavMeshQuery(/*mesh=*/nullptr).MapLocation({}, Vector3::One())) << "there is no mesh";
}

TEST_F(NavMeshTest, CrowdPathsAvoidWallsWithAndWithoutThreads) {
    Maze maze(60);
    // Reverse the winding of some triangles: both windings are allowed.
    for (size_t i = 0; i < maze.data.indices.size(); i += 9) std::swap(maze.data.indices[i], maze.data.indices[i + 1]);
    Maze::AddSquare(maze.data, {100, 0, 0}, 2);
    const CrowdGraph graph(maze.data.vertices, maze.data.indices);
    constexpr float kSearchRadius = 3;
    std::vector<CrowdLocation> starts;
    for (int i = 0; i < 300; ++i) {
        starts.push_back(graph.Nearest({RandomBetween(0, 60), 0, RandomBetween(0, 60)}, kSearchRadius));
    }
    // There is no path from these two.
    constexpr size_t kInvalid = 2, kOnSeparateSquare = 3;
    starts[kInvalid] = {};
    starts[kOnSeparateSquare] = graph.Below({101, 1, 1});
    const CrowdLocation goal = graph.Nearest({30.5f, 0, 30.5f}, kSearchRadius);
    // The triangles are halves of squares with sides of 1 m, so no point is farther from the centre of its triangle.
    EXPECT_LT(Distance(graph.LocationOf(goal.triangle).position, goal.position), 0.8f);

    const auto findPaths = [&] {
        std::vector<std::vector<Vector3>> paths(starts.size());
        Jobs::ParallelFor(starts.size(), 16, [&](size_t i) { graph.FindPath(std::array{starts[i], goal}, paths[i]); });
        return paths;
    };
    const auto pathsWithoutThreads = findPaths();
    Jobs::UseThreads(true);
    ASSERT_TRUE(findPaths() == pathsWithoutThreads);

    // Each path must end at the goal, cross no walls and have no long detours.
    for (size_t i = 0; i < starts.size(); ++i) {
        const std::vector<Vector3>& path = pathsWithoutThreads[i];
        ASSERT_EQ(path.empty(), i == kInvalid || i == kOnSeparateSquare) << i;
        if (path.empty()) continue;
        ASSERT_EQ(path.back(), goal.position);
        Vector3 at = starts[i].position;
        float length = 0;
        for (const Vector3& corner : path) {
            ASSERT_TRUE(maze.Open(at, corner) && !(at == corner)) << i;
            length += Distance(at, corner);
            at = corner;
        }
        ASSERT_LT(length, Distance(starts[i].position, goal.position) * 1.3f + 3) << i;
    }

    EXPECT_FALSE(CrowdGraph().Nearest(goal.position, kSearchRadius)) << "an empty graph has no locations";
    EXPECT_EQ(CrowdGraph({{}, {}, {}}, {0, 1, 3}).TriangleCount(), 0);
    EXPECT_EQ(TakeErrors().size(), 1u) << "there is no vertex 3";
}

/// Compares the result with a search through all directions.
TEST_F(NavMeshTest, FreeDirectionIsNearestInAnyOrderOfNeighbours) {
    constexpr float kRadius = 0.2f, kNeighbourRadius = 0.3f, kRange = 2;
    constexpr float kBlockedHalfAngle = 1;
    int hemmedIn = 0;
    for (int round = 0; round < 300; ++round) {
        const Vector3 wish = Vector3{RandomBetween(-1, 1), 0, RandomBetween(-1, 1)}.Normalized();
        std::vector<Vector3> others(1 + round % 8);
        for (Vector3& other : others) {
            // Leave out neighbours that only just touch the agent, whose distance is about the sum of the radii.
            // `FreeDirectionFinder` lets the agent slide past them, but the function `free` below treats them as
            // obstacles.
            constexpr float kTouching = kRadius + kNeighbourRadius;
            const auto onlyJustTouches = [&] {
                return other.Length() > kTouching - 0.08f && other.Length() < kTouching + 0.01f;
            };
            do other = {RandomBetween(-1.2f, 1.2f), 0, RandomBetween(-1.2f, 1.2f)};
            while (onlyJustTouches());
        }
        const auto findDirection = [&] {
            FreeDirectionFinder finder({}, wish, kRadius, kRange);
            for (const Vector3& other : others) finder.AddNeighbour(other, kNeighbourRadius);
            // This one is out of range, and must be ignored.
            finder.AddNeighbour(wish * (kRange + kNeighbourRadius + 0.1f), kNeighbourRadius);
            finder.BlockCone(-wish, kBlockedHalfAngle);
            return finder.FreeDirection();
        };
        // Returns whether the agent can move in this direction without getting closer to a neighbour than the sum of
        // their radii.
        struct Tolerance {
            float metres, degrees;
        };
        const auto free = [&](const Vector3& way, Tolerance tolerance) {
            const bool isBlocked = Angle(way, -wish) <= kBlockedHalfAngle * kRadiansToDegrees - tolerance.degrees;
            return !isBlocked && std::ranges::none_of(others, [&](const Vector3& other) {
                const float ahead = Dot(other, way);
                const float distanceFromWay = (other - way * ahead).Length();
                return ahead > tolerance.metres && distanceFromWay < kRadius + kNeighbourRadius - tolerance.metres;
            });
        };
        const std::optional<Vector3> found = findDirection();
        std::ranges::reverse(others);
        ASSERT_EQ(found, findDirection());
        ASSERT_TRUE(!found || free(*found, {.metres = 0.001f, .degrees = 0.1f})) << round;
        if (!found) ++hemmedIn;
        // No direction that is closer to the desired one may be free, on either side. Because of rounding errors, don't
        // check directions that are almost the same as the result.
        const float anglesToCheck = found ? Angle(*found, wish) - 0.2f : 180;
        for (float angle = 0; angle < anglesToCheck; angle += 0.5f) {
            for (const float side : {angle, -angle})
                ASSERT_FALSE(free(Quaternion::Euler(0, side, 0) * wish, /*tolerance=*/{})) << round;
        }
    }
    EXPECT_GT(hemmedIn, 5);
}

}  // namespace Quillory
