#include "engine/navigation/NavPolygons.h"

namespace Quillory {

namespace {

/// Maximum distance in metres between a polygon's corners and its plane.
constexpr float kMaxUnevenness = 0.01f;

using Corners = std::vector<uint32_t>;
/// The vertices at the ends of an edge, lower index first.
using Edge = std::pair<uint32_t, uint32_t>;

/// Returns the edge that connects corner `i` with the next corner.
Edge EdgeOf(const Corners& corners, size_t i) {
    return std::minmax(corners[i], corners[(i + 1) % corners.size()]);
}

/// Returns the first two polygons at each edge. Omits edges that belong to only one polygon.
std::map<Edge, std::pair<int, int>> SharedEdges(const std::vector<NavPolygons::Polygon>& polygons) {
    constexpr int kNone = -1;
    std::map<Edge, std::pair<int, int>> polygonsAt;
    for (int polygon = 0; polygon < std::ssize(polygons); ++polygon) {
        for (size_t i = 0; i < polygons[polygon].corners.size(); ++i) {
            const Edge edge = EdgeOf(polygons[polygon].corners, i);
            // If the edge is already known, this returns its existing entry.
            const auto entry = polygonsAt.try_emplace(edge, polygon, kNone).first;
            auto& [first, second] = entry->second;
            if (first != polygon && second == kNone) second = polygon;
        }
    }
    std::erase_if(polygonsAt, [](const auto& entry) { return entry.second.second == kNone; });
    return polygonsAt;
}

/// Sorts edges by their length. Each entry is an edge and the two polygons that share it.
std::vector<std::pair<Edge, std::pair<int, int>>> LongestFirst(const std::map<Edge, std::pair<int, int>>& edges,
                                                               const std::vector<Vector3>& vertices) {
    std::vector<std::pair<Edge, std::pair<int, int>>> sorted(edges.begin(), edges.end());
    const auto squaredLengthOf = [&](const auto& entry) {
        const auto [start, end] = entry.first;
        return (vertices[start] - vertices[end]).SquaredLength();
    };
    std::ranges::stable_sort(sorted, std::greater(), squaredLengthOf);
    return sorted;
}

/// The corners must be clockwise as seen from above.
bool IsFlatAndConvex(const Corners& corners, const std::vector<Vector3>& vertices) {
    // Position of a corner relative to the first one.
    const auto at = [&](size_t i) { return vertices[corners[i % corners.size()]] - vertices[corners[0]]; };
    Vector3 normal;
    for (size_t i = 0; i < corners.size(); ++i) {
        // The cross product of two consecutive edges points up if the outline turns right between them. In a convex
        // polygon, it turns right at every corner.
        if (Cross(at(i + 1) - at(i), at(i + 2) - at(i + 1)).y <= 1e-5f) return false;
        normal += Cross(at(i), at(i + 1));
    }
    for (size_t i = 0; i < corners.size(); ++i) {
        // Compare the distance from the plane. `normal` isn't a unit vector, so both sides contain its length.
        if (std::abs(Dot(at(i), normal)) > kMaxUnevenness * normal.Length()) return false;
    }
    return true;
}

/// Rotates the list of corners until the edge connects the last corner to the first one. Returns an empty list if the
/// polygon doesn't have this edge.
Corners RotatedToEdge(Corners corners, const Edge& edge) {
    for (size_t i = 0; i < corners.size(); ++i) {
        if (EdgeOf(corners, i) != edge) continue;
        const size_t newFirst = (i + 1) % corners.size();
        std::ranges::rotate(corners, corners.begin() + newFirst);
        return corners;
    }
    return {};
}

/// Merges two polygons along a common edge. For example, the triangles (1, 2, 3) and (3, 2, 4) have the edge 2-3 in
/// common, and become (3, 1, 2, 4). Returns an empty list if the polygons can't be merged.
Corners Merged(const Corners& a, const Corners& b, const Edge& edge) {
    // Both lists now start at one end of the edge, and finish at the other.
    Corners merged = RotatedToEdge(a, edge);
    const Corners other = RotatedToEdge(b, edge);
    const bool haveEdge = !merged.empty() && !other.empty();
    if (!haveEdge) return {};

    // Neighbours with the same winding contain the edge in opposite directions.
    const bool hasSameWinding = merged.back() == other.front();
    if (!hasSameWinding) return {};

    // `merged` already contains the ends of the edge.
    merged.insert(merged.end(), other.begin() + 1, other.end() - 1);
    return merged;
}

}  // namespace

NavPolygons::NavPolygons(const NavMeshData& data) {
    AddTriangles(data);
    MergeNeighbours(data);
    RemoveEmptyPolygons();
    FindNeighbours();
}

/// Creates one polygon for each triangle.
void NavPolygons::AddTriangles(const NavMeshData& data) {
    for (uint32_t i = 0; i < data.TriangleCount(); ++i) {
        Corners corners(data.indices.begin() + i * 3, data.indices.begin() + i * 3 + 3);
        // Make all triangles face up. With the opposite winding, paths would cut through walls.
        const Vector3 normal = Cross(data.Corner(i, 1) - data.Corner(i, 0), data.Corner(i, 2) - data.Corner(i, 0));
        if (normal.y < -1e-4f) std::swap(corners[1], corners[2]);
        polygons.push_back({.corners = std::move(corners), .neighbours = {}, .triangles = {i}, .area = data.AreaOf(i)});
        ofTriangle.push_back(i);
    }
}

void NavPolygons::MergeNeighbours(const NavMeshData& data) {
    // At first, each polygon is a single triangle. Triangles that are merged along their longest edges become compact
    // polygons, not narrow strips.
    for (const auto& [edge, triangles] : LongestFirst(SharedEdges(polygons), data.vertices)) {
        // The triangles may already be part of larger polygons.
        const uint32_t keptIndex = ofTriangle[triangles.first];
        Polygon &kept = polygons[keptIndex], &other = polygons[ofTriangle[triangles.second]];
        if (&kept == &other || kept.area != other.area) continue;
        Corners merged = Merged(kept.corners, other.corners, edge);
        if (merged.empty() || merged.size() > kMaxCorners || !IsFlatAndConvex(merged, data.vertices)) continue;

        kept.corners = std::move(merged);
        for (const uint32_t triangle : other.triangles) {
            ofTriangle[triangle] = keptIndex;
            kept.triangles.push_back(triangle);
        }
        other = {};
    }
}

void NavPolygons::RemoveEmptyPolygons() {
    std::erase_if(polygons, [](const Polygon& polygon) { return polygon.corners.empty(); });
    // The remaining polygons have new indices.
    for (uint32_t index = 0; index < polygons.size(); ++index) {
        for (const uint32_t triangle : polygons[index].triangles) ofTriangle[triangle] = index;
    }
}

void NavPolygons::FindNeighbours() {
    const auto sharedEdges = SharedEdges(polygons);
    for (int index = 0; index < std::ssize(polygons); ++index) {
        Polygon& polygon = polygons[index];
        for (size_t i = 0; i < polygon.corners.size(); ++i) {
            int neighbour = -1;  // None.
            const auto found = sharedEdges.find(EdgeOf(polygon.corners, i));
            if (found != sharedEdges.end()) {
                // If more than two polygons share an edge, only the first two are neighbours.
                const auto [first, second] = found->second;
                if (first == index) neighbour = second;
                else if (second == index) neighbour = first;
            }
            polygon.neighbours.push_back(neighbour);
        }
    }
}

}  // namespace Quillory
