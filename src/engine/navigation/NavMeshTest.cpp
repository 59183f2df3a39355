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
    /// Two floors at y = 0 and y = 1, which cover x and z from 0 to 4. A square of the same size, far away at
    /// (2000, 2000), and a triangle with its right angle at (10, 0).
    static NavMesh FloorsSquareAndTriangle() {
        NavMeshData data;
        for (const float y : {0.0f, 1.0f}) Maze::AddSquare(data, {0, y, 0}, 4);
        Maze::AddSquare(data, {2000, 0, 2000}, 4);
        const uint32_t corner = data.vertices.size();
        data.vertices.insert(data.vertices.end(), {{10, 0, 0}, {10, 0, 20}, {30, 0, 0}});
        data.indices.insert(data.indices.end(), {corner, corner + 1, corner + 2});
        data.Weld();
        return NavMesh(data);
    }
    static std::optional<Vector3> PositionOf(const NavLocation& location) {
        return location ? std::optional(location.position) : std::nullopt;
    }
    /// Expects a path to a goal in a maze that crosses no walls and has no long detours.
    static void ExpectDirectPath(const Maze& maze, const Vector3& start, const Vector3& goal,
                                 const std::vector<Vector3>& path) {
        ASSERT_FALSE(path.empty());
        ASSERT_EQ(path.back(), goal);
        Vector3 at = start;
        float length = 0;
        for (const Vector3& corner : path) {
            ASSERT_TRUE(maze.Open(at, corner) && !(at == corner));
            length += Distance(at, corner);
            at = corner;
        }
        ASSERT_LT(length, Distance(start, goal) * 1.3f + 3);
    }

    /// Walks through the middle of each portal, which is the edge between two polygons. Expects no walls on the way.
    static void ExpectOpenPortals(const Maze& maze, const NavMesh& mesh, Vector3 position, const auto& corridor) {
        for (size_t i = 1; i < corridor.size(); ++i) {
            const auto [left, right] = mesh.Portal(corridor[i - 1], corridor[i]).value();
            EXPECT_GE(Cross(left - position, right - position).y, -1e-4f) << "the left end should come first";
            EXPECT_TRUE(maze.Open(position, (left + right) / 2));
            position = (left + right) / 2;
        }
    }

    const std::optional<Vector3> none;
    std::mt19937 random{3};
};

TEST_F(NavMeshTest, NearestPointInBoxStaysInBox) {
    const NavMesh mesh = FloorsSquareAndTriangle();
    // `NearestInBox` expects the centre of the box and half its size.
    EXPECT_EQ(PositionOf(mesh.NearestInBox({1, 0.8f, 1}, {2, 2, 2})), (Vector3{1, 1, 1}));
    EXPECT_EQ(PositionOf(mesh.NearestInBox({1, 0.4f, 2}, {0, 1, 0})), (Vector3{1, 0, 2}))
        << "the box is a vertical line";
    EXPECT_EQ(PositionOf(mesh.NearestInBox({1, 1.6f, 1}, {0.5f, 0.5f, 0.5f})), none);
    EXPECT_EQ(PositionOf(mesh.NearestInBox({24, 0, 14}, {0.5f, 0.5f, 0.5f})), none)
        << "the point is inside the triangle's bounds, but not above the triangle";
}

TEST_F(NavMeshTest, NearestPointInRadiusMayBeAnywhereWithinIt) {
    const NavMesh mesh = FloorsSquareAndTriangle();
    // The corner of the floors at the origin is 5 m away from (-3, 0, -4).
    EXPECT_EQ(PositionOf(mesh.NearestInRadius({-3, 0, -4}, 4.9f)), none);
    EXPECT_EQ(PositionOf(mesh.NearestInRadius({-3, 0, -4}, 5)), Vector3());
    EXPECT_EQ(PositionOf(mesh.NearestInRadius({7, 0, 8}, 2.9f)), none) << "the triangle, at x = 10, is 3 m away";
    EXPECT_EQ(PositionOf(mesh.NearestInRadius({1e7f, 0, 1e7f}, INFINITY)).has_value(), true);
    EXPECT_EQ(PositionOf(mesh.NearestInRadius({std::nanf(""), 0, 0}, 5)), none);
    EXPECT_EQ(PositionOf(mesh.NearestInRadius({1e30f, 0, 0}, INFINITY)), none) << "the squared distance overflows";
}

TEST_F(NavMeshTest, FindsNearestFloorBelowPoint) {
    const NavMesh mesh = FloorsSquareAndTriangle();
    EXPECT_EQ(PositionOf(mesh.Below({1, 0.9f, 1})), (Vector3{1, 0, 1})) << "the upper floor isn't below this point";
    EXPECT_EQ(PositionOf(mesh.Below({2001.25f, 50, 2003})), (Vector3{2001.25f, 0, 2003}));
    EXPECT_EQ(PositionOf(mesh.Below({1, -0.1f, 1})), none);
}

TEST_F(NavMeshTest, StepwiseSearchReturnsCorridorClearOfWalls) {
    const Maze maze(30);
    NavMeshData data = maze.data;
    data.Weld();
    const auto mesh = std::make_shared<const NavMesh>(data);
    NavMeshQuery query(mesh);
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
    EXPECT_FALSE(mesh->Portal(corridor.front(), corridor.back())) << "these polygons aren't neighbours";
    ExpectOpenPortals(maze, *mesh, from.position, corridor);
}

TEST_F(NavMeshTest, SearchNeedsStartAndMesh) {
    const auto mesh = std::make_shared<const NavMesh>(Maze(30).data);
    NavMeshQuery query(mesh);
    EXPECT_EQ(query.BeginFindPath(/*from=*/{}, mesh->Below({0.5f, 1, 0.5f})), NavSearchStatus::InvalidParam);
    EXPECT_EQ(query.UpdateFindPath(/*iterations=*/10), NavSearchStatus::Failure) << "no search has begun";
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

    const auto findPaths = [&] {
        std::vector<std::vector<Vector3>> paths(starts.size());
        Jobs::ParallelFor(starts.size(), 16, [&](size_t i) { graph.FindPath(std::array{starts[i], goal}, paths[i]); });
        return paths;
    };
    const auto paths = findPaths();
    Jobs::UseThreads(true);
    ASSERT_TRUE(findPaths() == paths) << "threads should not change the result";
    for (size_t i = 0; i < starts.size(); ++i) {
        SCOPED_TRACE(i);
        if (i == kInvalid || i == kOnSeparateSquare) ASSERT_TRUE(paths[i].empty());
        else ASSERT_NO_FATAL_FAILURE(ExpectDirectPath(maze, starts[i].position, goal.position, paths[i]));
    }
}

TEST_F(NavMeshTest, CrowdLocationIsInItsTriangle) {
    const Maze maze(60);
    const CrowdGraph graph(maze.data.vertices, maze.data.indices);
    const CrowdLocation location = graph.Nearest({30.5f, 0, 30.5f}, /*radius=*/3);
    // The triangles are halves of squares with sides of 1 m, so no point is farther from the centre of its triangle.
    EXPECT_LT(Distance(graph.LocationOf(location.triangle).position, location.position), 0.8f);
}

TEST_F(NavMeshTest, EmptyOrInvalidCrowdGraphHasNoTriangles) {
    EXPECT_FALSE(CrowdGraph().Nearest({30.5f, 0, 30.5f}, /*radius=*/3));
    EXPECT_EQ(CrowdGraph({{}, {}, {}}, {0, 1, 3}).TriangleCount(), 0);
    EXPECT_EQ(TakeErrors().size(), 1u) << "there is no vertex 3";
}

class FreeDirectionTest : public NavMeshTest {
protected:
    static constexpr float kRadius = 0.2f, kNeighbourRadius = 0.3f, kRange = 2;
    static constexpr float kBlockedHalfAngle = 1;

    /// Returns a random position near the agent. Leaves out neighbours that only just touch the agent, whose distance
    /// is about the sum of the radii: `FreeDirectionFinder` lets the agent slide past them, but `IsFree` treats them as
    /// obstacles.
    Vector3 RandomNeighbour() {
        constexpr float kTouching = kRadius + kNeighbourRadius;
        while (true) {
            const Vector3 position{RandomBetween(-1.2f, 1.2f), 0, RandomBetween(-1.2f, 1.2f)};
            const float distance = position.Length();
            const bool onlyJustTouches = distance > kTouching - 0.08f && distance < kTouching + 0.01f;
            if (!onlyJustTouches) return position;
        }
    }

    /// Returns the direction closest to `wish` in which the agent, at the origin, can move. The opposite direction is
    /// blocked.
    std::optional<Vector3> FindDirection() const {
        FreeDirectionFinder finder({}, wish, kRadius, kRange);
        for (const Vector3& neighbour : neighbours) finder.AddNeighbour(neighbour, kNeighbourRadius);
        // This one is out of range, and must be ignored.
        finder.AddNeighbour(wish * (kRange + kNeighbourRadius + 0.1f), kNeighbourRadius);
        finder.BlockCone(-wish, kBlockedHalfAngle);
        return finder.FreeDirection();
    }

    struct Tolerance {
        float metres, degrees;
    };
    /// Returns whether the agent can move in this direction without getting closer to a neighbour than the sum of their
    /// radii.
    bool IsFree(const Vector3& way, Tolerance tolerance) const {
        const bool isBlocked = Angle(way, -wish) <= kBlockedHalfAngle * kRadiansToDegrees - tolerance.degrees;
        return !isBlocked && std::ranges::none_of(neighbours, [&](const Vector3& neighbour) {
            const float ahead = Dot(neighbour, way);
            const float distanceFromWay = (neighbour - way * ahead).Length();
            return ahead > tolerance.metres && distanceFromWay < kRadius + kNeighbourRadius - tolerance.metres;
        });
    }

    Vector3 wish;
    std::vector<Vector3> neighbours;
};

TEST_F(FreeDirectionTest, IsNearestInAnyOrderOfNeighbours) {
    int hemmedIn = 0;
    for (int round = 0; round < 300; ++round) {
        wish = Vector3{RandomBetween(-1, 1), 0, RandomBetween(-1, 1)}.Normalized();
        neighbours.resize(1 + round % 8);
        for (Vector3& neighbour : neighbours) neighbour = RandomNeighbour();

        const std::optional<Vector3> found = FindDirection();
        std::ranges::reverse(neighbours);
        ASSERT_EQ(found, FindDirection());
        ASSERT_TRUE(!found || IsFree(*found, {.metres = 0.001f, .degrees = 0.1f})) << round;
        if (!found) ++hemmedIn;
        // No direction that is closer to the desired one may be free, on either side. Because of rounding errors, don't
        // check directions that are almost the same as the result.
        const float anglesToCheck = found ? Angle(*found, wish) - 0.2f : 180;
        for (float angle = 0; angle < anglesToCheck; angle += 0.5f) {
            ASSERT_FALSE(IsFree(Quaternion::Euler(0, angle, 0) * wish, /*tolerance=*/{})) << round;
            ASSERT_FALSE(IsFree(Quaternion::Euler(0, -angle, 0) * wish, /*tolerance=*/{})) << round;
        }
    }
    EXPECT_GT(hemmedIn, 5) << "some agents should have no free direction";
}

}  // namespace Quillory
