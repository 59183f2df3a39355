#include "engine/navigation/NavMeshBaker.h"

#include <recastnavigation/Recast.h>

#include <numeric>

#include "engine/math/Bounds.h"
#include "engine/navigation/NavTile.h"

namespace Quillory {

namespace {

constexpr float kCellHeight = 0.05f;
constexpr double kMaxCells = 16e6;
/// Recast needs agents that are at least this many cells high.
constexpr int kMinHeightForRecast = 3;
/// Tolerance for rounding errors when a length is converted to whole cells. Without it, 0.65 m would become 12 cells of
/// 0.05 m instead of 13.
constexpr float kCellTolerance = 0.01f;
/// To limit the size of polygons, the ground is divided into dark and light squares, like a chessboard. Each square is
/// this many cells wide.
constexpr int kSquareCells = 160;
/// Marks the cells in dark squares. Recast then doesn't merge them with cells in light squares.
constexpr uint8_t kDarkSquare = 16;
/// Minimum area of an isolated piece of ground, in square metres. Smaller pieces are removed.
constexpr float kMinIslandArea = 1;

/// Recast reserves area 0 for unwalkable ground, so our area numbers are shifted by one.
constexpr uint8_t Marked(int area) {
    return area == kNotWalkableArea ? RC_NULL_AREA : area + 1;
}

template <class T>
using Freed = std::unique_ptr<T, void (*)(T*)>;

void ThrowUnless(bool done, const char* step) {
    if (!done) throw Error(Format("{0} failed: the scene is too large or too complex", step));
}

/// Voxelizes the scene, and creates triangles from the walkable voxels.
class Voxels {
public:
    /// Throws `Error` if there is no ground, or if the scene is too large.
    Voxels(const NavigationBake& agent, std::span<const BakeSolid> solids)
        : mAgent(agent),
          mHeight(std::max<int>(std::ceil(agent.agentHeight / kCellHeight), kMinHeightForRecast)),
          mClimb(agent.stepHeight / kCellHeight + kCellTolerance) {
        std::vector<Vector3> corners;
        for (const BakeSolid& solid : solids) corners.insert(corners.end(), solid.surface.begin(), solid.surface.end());
        if (corners.empty()) throw Error("there are no solid colliders on its layers");
        Rasterize(corners);
        // An agent can't stand inside a convex solid, such as a box. Other solids may contain rooms.
        for (const BakeSolid& solid : solids) {
            if (solid.convex && !solid.surface.empty()) Fill(solid.surface);
        }
    }

    /// Gives each piece of ground its area. Ground near walls and unwalkable zones becomes unwalkable.
    void Mark(std::span<const BakeZone> zones) {
        // The agent keeps a distance to walls and unwalkable zones, but not to the borders between walkable zones. So
        // mark the walkable zones last.
        MarkZones(zones, /*areWalkable=*/false);
        const int distanceInCells = std::ceil(mAgent.agentRadius / mAgent.cellSize - kCellTolerance);
        ThrowUnless(rcErodeWalkableArea(&mContext, distanceInCells, *mOpen), "Keeping a distance to walls");
        MarkZones(zones, /*areWalkable=*/true);
        DivideIntoSquares();
    }

    /// Divides the walkable ground into polygons, and returns their triangles.
    NavMeshData Triangulate() {
        const float cell = mAgent.cellSize;
        // Recast merges regions of up to `maxMergedCells` with their neighbours, to avoid many small polygons.
        const int minIslandCells = kMinIslandArea / (cell * cell), maxMergedCells = 8 * minIslandCells;
        ThrowUnless(rcBuildDistanceField(&mContext, *mOpen) &&
                        rcBuildRegions(&mContext, *mOpen, /*borderSize=*/0, minIslandCells, maxMergedCells),
                    "Dividing the ground into regions");

        const Freed<rcContourSet> outlines(rcAllocContourSet(), rcFreeContourSet);
        ThrowUnless(rcBuildContours(&mContext, *mOpen, /*maxError=*/1.1f, /*maxEdgeLen=*/kSquareCells / 2, *outlines),
                    "Outlining the regions");
        if (outlines->nconts == 0) throw Error("there is no walkable ground");

        const Freed<rcPolyMesh> polygons(rcAllocPolyMesh(), rcFreePolyMesh);
        const Freed<rcPolyMeshDetail> detail(rcAllocPolyMeshDetail(), rcFreePolyMeshDetail);
        ThrowUnless(rcBuildPolyMesh(&mContext, *outlines, NavPolygons::kMaxCorners, *polygons) &&
                        rcBuildPolyMeshDetail(&mContext, *polygons, *mOpen, /*sampleDist=*/6 * cell,
                                              /*sampleMaxError=*/cell, *detail),
                    "Creating polygons");
        return TrianglesOf(*polygons, *detail);
    }

private:
    /// Marks either the walkable or the unwalkable zones.
    void MarkZones(std::span<const BakeZone> zones, bool areWalkable) {
        for (const BakeZone& zone : zones) {
            const bool isWalkable = zone.area != kNotWalkableArea;
            if (isWalkable != areWalkable) continue;
            // Extend the zone upwards, because rounding may raise the floor by up to two cells.
            rcMarkConvexPolyArea(&mContext, Floats(zone.outline[0]), 4, zone.bottom, zone.top + 2 * kCellHeight,
                                 Marked(zone.area), *mOpen);
        }
    }

    /// Changes the area in every other square of the ground, like on a chessboard. Recast only merges cells whose areas
    /// are equal, so this limits the size of polygons.
    void DivideIntoSquares() {
        VisitSpans(0, 0, mOpen->width - 1, mOpen->height - 1, [](int x, int z, const rcCompactSpan&, uint8_t& area) {
            if (area == RC_NULL_AREA) return;
            const bool isOutsideZones = area == RC_WALKABLE_AREA;
            if (isOutsideZones) area = Marked(kWalkableArea);
            const bool isInDarkSquare = (x / kSquareCells + z / kSquareCells) % 2 != 0;
            if (isInDarkSquare) area |= kDarkSquare;
        });
    }

    /// Copies the triangles of all polygons. Recast stores three coordinates for each vertex, and four numbers for each
    /// triangle: the indices of its corners, and flags that we don't need.
    static NavMeshData TrianglesOf(const rcPolyMesh& polygons, const rcPolyMeshDetail& detail) {
        NavMeshData data;
        for (int i = 0; i < detail.nverts; ++i)
            data.vertices.push_back({detail.verts[3 * i], detail.verts[3 * i + 1], detail.verts[3 * i + 2]});
        for (int polygon = 0; polygon < detail.nmeshes; ++polygon) {
            // Each polygon has its own vertices and triangles. The second number is the number of its vertices.
            const unsigned* numbers = detail.meshes + 4 * polygon;
            const unsigned firstVertex = numbers[0], firstTriangle = numbers[2], triangleCount = numbers[3];
            for (unsigned triangle = firstTriangle; triangle < firstTriangle + triangleCount; ++triangle) {
                for (int i = 0; i < 3; ++i) data.indices.push_back(firstVertex + detail.tris[4 * triangle + i]);
                // This reverses `Marked`.
                data.areas.push_back((polygons.areas[polygon] & ~kDarkSquare) - 1);
            }
        }
        return data;
    }

    /// Throws `Error` if the scene is too large. `cells` is the number of cells along each side of `room`.
    static void CheckSize(const std::vector<Vector3>& corners, const Bounds& room, const Vector3& cells) {
        const bool isNearOrigin =
            std::ranges::all_of(corners, [](const Vector3& corner) { return corner.Length() < 50'000; });
        // Recast stores the coordinates of a cell in 16 bits.
        const bool isSmallEnough = cells.x * cells.z <= kMaxCells && std::max(cells.x, cells.z) < 0xfff0;
        const bool isLowEnough = room.Size().y / kCellHeight < RC_SPAN_MAX_HEIGHT;
        if (!isNearOrigin || !isSmallEnough || !isLowEnough)
            throw Error("the scene is too large for its cell size, or higher than 400 m");
    }

    /// Voxelizes the triangles with the given corners. Only triangles that aren't too steep can be walkable.
    void AddTriangles(const std::vector<Vector3>& corners, rcHeightfield& solid) {
        const int triangleCount = corners.size() / 3;
        std::vector<int> indices(corners.size());
        std::iota(indices.begin(), indices.end(), 0);
        std::vector<uint8_t> areas(triangleCount);
        rcMarkWalkableTriangles(&mContext, mAgent.maxSlope + 0.01f, Floats(corners[0]), corners.size(), indices.data(),
                                triangleCount, areas.data());
        ThrowUnless(rcRasterizeTriangles(&mContext, Floats(corners[0]), areas.data(), triangleCount, solid, mClimb),
                    "Voxelizing the scene");
    }

    /// Voxelizes the triangles with the given corners, and finds the ground on which an agent can stand.
    void Rasterize(const std::vector<Vector3>& corners) {
        Bounds room = Bounds::Around(corners);
        room.Expand(2 * mAgent.cellSize);
        const Vector3 cells = room.Size() / mAgent.cellSize;
        CheckSize(corners, room, cells);

        const Freed<rcHeightfield> solid(rcAllocHeightfield(), rcFreeHeightField);
        ThrowUnless(rcCreateHeightfield(&mContext, *solid, cells.x + 1, cells.z + 1, Floats(room.Min()),
                                        Floats(room.Max()), mAgent.cellSize, kCellHeight),
                    "Voxelizing the scene");
        AddTriangles(corners, *solid);

        // Make low obstacles walkable, and remove ledges and ground under low ceilings.
        rcFilterLowHangingWalkableObstacles(&mContext, mClimb, *solid);
        rcFilterLedgeSpans(&mContext, mHeight, mClimb, *solid);
        rcFilterWalkableLowHeightSpans(&mContext, mHeight, *solid);

        if (rcGetHeightFieldSpanCount(&mContext, *solid) == 0) throw Error("there is no walkable ground");
        // Recast stores the index of a cell's first span in 24 bits, which limits the number of spans.
        ThrowUnless(rcGetHeightFieldSpanCount(&mContext, *solid) < 1 << 24 &&
                        rcBuildCompactHeightfield(&mContext, mHeight, mClimb, *solid, *mOpen),
                    "Voxelizing the scene");
    }

    /// Calls `visit` for each piece of ground in the given cells, with its area. There can be several above each other.
    template <class Visit>
    void VisitSpans(int fromX, int fromZ, int toX, int toZ, Visit&& visit) {
        for (int z = std::max(fromZ, 0); z <= std::min(toZ, mOpen->height - 1); ++z) {
            for (int x = std::max(fromX, 0); x <= std::min(toX, mOpen->width - 1); ++x) {
                const rcCompactCell& cell = mOpen->cells[x + z * mOpen->width];
                for (int i = cell.index; i < cell.index + cell.count; ++i)
                    visit(x, z, mOpen->spans[i], mOpen->areas[i]);
            }
        }
    }

    /// Makes the inside of a convex solid unwalkable. Recast only knows the surfaces, and would treat the inside of a
    /// solid box as a room.
    void Fill(const std::vector<Vector3>& surface) {
        const Bounds bounds = Bounds::Around(surface);
        const Vector3 origin{mOpen->bmin[0], mOpen->bmin[1], mOpen->bmin[2]};
        const Vector3 low = (bounds.Min() - origin) / mAgent.cellSize, high = (bounds.Max() - origin) / mAgent.cellSize;
        VisitSpans(low.x, low.z, high.x, high.z, [&](int x, int z, const rcCompactSpan& span, uint8_t& area) {
            // The centre of an agent that stands on this ground.
            const Vector3 agentCentre =
                origin + Vector3{(x + 0.5f) * mAgent.cellSize, (span.y + mHeight / 2) * kCellHeight,
                                 (z + 0.5f) * mAgent.cellSize};
            if (agentCentre.y > bounds.Max().y) return;
            for (size_t i = 0; i < surface.size(); i += 3) {
                const Vector3 outward = Cross(surface[i + 1] - surface[i], surface[i + 2] - surface[i]);
                const bool isOutside = Dot(outward, agentCentre - surface[i]) > 0;
                if (isOutside) return;
            }
            area = RC_NULL_AREA;
        });
    }

    const NavigationBake& mAgent;
    /// The agent's height and maximum step height, in cells.
    const int mHeight, mClimb;
    rcContext mContext{false};
    const Freed<rcCompactHeightfield> mOpen{rcAllocCompactHeightfield(), rcFreeCompactHeightfield};
};

/// A triangle of the scene's surface.
struct SurfaceTriangle {
    const Vector3 &a, &b, &c;
    /// Twice the area as seen from above. Isn't positive if the triangle is vertical or faces down.
    const float twiceArea = Cross(b - a, c - a).y;

    /// Returns the height of the triangle directly above or below a point, or nothing if the point is beside it.
    std::optional<float> HeightAt(const Vector3& point) const {
        // The weights of the corners at this point. Outside the triangle, one of them is negative.
        const float weightOfB = Cross(point - a, c - a).y / twiceArea;
        const float weightOfC = Cross(b - a, point - a).y / twiceArea;
        const float weightOfA = 1 - weightOfB - weightOfC;
        if (std::min({weightOfA, weightOfB, weightOfC}) < -1e-4f) return std::nullopt;
        return a.y + (b.y - a.y) * weightOfB + (c.y - a.y) * weightOfC;
    }
};

/// Corrects the heights of vertices, which are inexact after voxelization, and usually too high. Moves each vertex
/// vertically to the highest surface within reach: from `drop` below the vertex to half of `drop` above it.
void SnapToSurface(std::vector<Vector3>& vertices, std::span<const BakeSolid> solids, float drop) {
    // Sort the vertices by X, to quickly find those above or below a triangle.
    std::vector<uint32_t> byX(vertices.size());
    std::iota(byX.begin(), byX.end(), 0);
    const auto xOf = [&](uint32_t vertex) { return vertices[vertex].x; };
    std::ranges::sort(byX, {}, xOf);

    // The height of the highest surface within reach of each vertex.
    std::vector<float> ground(vertices.size(), -INFINITY);
    for (const BakeSolid& solid : solids) {
        for (size_t i = 0; i < solid.surface.size(); i += 3) {
            const SurfaceTriangle triangle{solid.surface[i], solid.surface[i + 1], solid.surface[i + 2]};
            if (triangle.twiceArea <= 1e-6f) continue;
            const auto [left, right] = std::minmax({triangle.a.x, triangle.b.x, triangle.c.x});
            for (auto at = std::ranges::lower_bound(byX, left, {}, xOf); at != byX.end() && xOf(*at) <= right; ++at) {
                const float vertexHeight = vertices[*at].y;
                const std::optional<float> height = triangle.HeightAt(vertices[*at]);
                if (height && *height <= vertexHeight + drop / 2 && *height >= vertexHeight - drop)
                    ground[*at] = std::max(ground[*at], *height);
            }
        }
    }
    for (size_t i = 0; i < vertices.size(); ++i) {
        if (std::isfinite(ground[i])) vertices[i].y = ground[i];
    }
}

}  // namespace

NavMeshData BakeNavMesh(const NavigationBake& agent, std::span<const BakeSolid> solids,
                        std::span<const BakeZone> zones) {
    const auto within = [](float value, float min, float max, const char* name) {
        if (!(value >= min && value <= max)) throw Error(Format("{0} must be from {1} to {2}", name, min, max));
    };
    // Recast counts the cells of heights and distances in 8 bits. 12 m are 240 cells of height, and a radius of 100
    // cells is stored as twice that number.
    within(agent.cellSize, 0.02f, 2, "cellSize");
    within(agent.agentRadius, 0, 100 * agent.cellSize, "agentRadius");
    within(agent.agentHeight, 0.1f, 12, "agentHeight");
    within(agent.stepHeight, 0, 12, "stepHeight");
    within(agent.maxSlope, 0, 89, "maxSlope");
    Voxels voxels(agent, solids);
    voxels.Mark(zones);
    NavMeshData data = voxels.Triangulate();
    data.Weld();
    // The cells of a slope are as high as its highest point, so the error also grows with their size.
    SnapToSurface(data.vertices, solids, /*drop=*/3 * kCellHeight + 2 * agent.cellSize);
    return data;
}

}  // namespace Quillory
