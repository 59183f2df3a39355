/*
 * Builds one maze twice, as a `CrowdGraph` and as a Detour mesh, and lets both answer the same
 * queries. The graph picks the random starts and the goal before the timing begins, and Detour
 * gets their triangles and positions, so neither side is timed while looking up the nearest
 * triangle. Each iteration times both searches in turn and adds to two sums, whose quotient
 * becomes the counter.
 */
#include <benchmark/benchmark.h>

#include <random>

#include "Timing.h"
#include "engine/base/Runtime.h"
#include "engine/navigation/CrowdGraph.h"
#include "engine/navigation/NavTile.h"
#include "engine/navigation/testing/Maze.h"

namespace Quillory {

namespace {

/// Compares how long the engine and the navigation library take to find 300 paths to the same goal. The mesh has about
/// 5,900 triangles, and both use a single thread.
void CrowdPaths(benchmark::State& state) {
    Maze maze(60);
    const CrowdGraph graph(maze.data.vertices, maze.data.indices);
    maze.data.Weld();
    const NavMesh mesh(maze.data);

    std::mt19937 random(3);
    std::uniform_real_distribution<float> some(0, 60);
    std::vector<CrowdLocation> starts;
    for (int i = 0; i < 300; ++i) starts.push_back(graph.Nearest({some(random), 0, some(random)}, 3));
    const CrowdLocation goal = graph.Nearest({30.5f, 0, 30.5f}, 3);

    dtNavMeshQuery query;
    query.init(&mesh.Tile().mesh, 4096);
    const dtQueryFilter filter;
    const auto findTheirPaths = [&] {
        for (const CrowdLocation& start : starts) {
            dtPolyRef corridor[512];
            float corners[3 * 512];
            int length = 0, count = 0;
            // The graph's triangle numbers are one higher than those `PolygonOf` takes, so
            // triangle 1 is looked up as 0.
            query.findPath(mesh.PolygonOf(start.triangle - 1), mesh.PolygonOf(goal.triangle - 1),
                           Floats(start.position), Floats(goal.position), &filter, corridor, &length, 512);
            query.findStraightPath(Floats(start.position), Floats(goal.position), corridor, length, corners, nullptr,
                                   nullptr, &count, 512);
            benchmark::DoNotOptimize(corners);
        }
    };
    const auto findOurPaths = [&] {
        // Shared by all starts, because clearing keeps the capacity and later paths can reuse it.
        std::vector<Vector3> corners;
        for (const CrowdLocation& start : starts) {
            corners.clear();
            graph.FindPath(std::array{start, goal}, corners);
            benchmark::DoNotOptimize(corners);
        }
    };

    double ourTime = 0, theirTime = 0;
    for (auto _ : state) {
        ourTime += SecondsOf(findOurPaths, 5);
        theirTime += SecondsOf(findTheirPaths, 5);
    }
    // Above 1, the engine is slower: 0.3 s against 0.2 s gives 1.5.
    state.counters["ratio_to_bare"] = ourTime / theirTime;
    Runtime::Reset();
}

}  // namespace

BENCHMARK(CrowdPaths)->Iterations(10)->Unit(benchmark::kMillisecond);

}  // namespace Quillory
