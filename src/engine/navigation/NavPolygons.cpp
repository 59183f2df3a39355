#include "engine/navigation/NavPolygons.h"

namespace Quillory {

namespace {

/// Maximum distance in metres between a polygon's corners and its plane.
constexpr float kFlat = 0.01f;

using Corners = std::vector<uint32_t>;
using Edge = std::pair<uint32_t, uint32_t>;

Edge EdgeOf(const Corners& corners, size_t i) {
    return std::minmax(corners[i], corners[(i + 1) % corners.size()]);
}

/// Returns the first two polygons at each edge. Omits edges that belong to only one polygon.
std::map<Edge, std::pair<int, int>> SharedEdges(const std::vector<NavPolygons::Polygon>& polygons) {
    std::map<Edge, std::pair<int, int>> edges;
    for (int polygon = 0; polygon < std::ssize(polygons); ++polygon) {
        for (size_t i = 0; i < polygons[polygon].corners.size(); ++i) {
            auto& sides = edges.try_emplace(EdgeOf(polygons[polygon].corners, i), polygon, -1).first->second;
            if (sides.first != polygon && sides.second < 0) sides.second = polygon;
        }
    }
    std::erase_if(edges, [](const auto& edge) { return edge.second.second < 0; });
    return edges;
}

bool FlatAndConvex(const Corners& corners, const std::vector<Vector3>& vertices) {
    const auto at = [&](size_t i) { return vertices[corners[i % corners.size()]] - vertices[corners[0]]; };
    Vector3 normal;
    for (size_t i = 0; i < corners.size(); ++i) {
        if (Cross(at(i + 1) - at(i), at(i + 2) - at(i + 1)).y <= 1e-5f) return false;
        normal += Cross(at(i), at(i + 1));
    }
    for (size_t i = 0; i < corners.size(); ++i) {
        if (std::abs(Dot(at(i), normal)) > kFlat * normal.Length()) return false;
    }
    return true;
}

/// Merges two polygons along a common edge. Returns nothing if both contain the edge in the same direction.
Corners Merged(const Corners& a, const Corners& b, const Edge& edge) {
    const auto after = [&](const Corners& corners) {
        Corners rotated = corners;
        for (size_t i = 0; i < corners.size(); ++i) {
            if (EdgeOf(corners, i) != edge) continue;
            std::ranges::rotate(rotated, rotated.begin() + (i + 1) % corners.size());
            return rotated;
        }
        return Corners();
    };
    Corners joined = after(a);
    const Corners rest = after(b);
    if (joined.empty() || rest.empty() || joined.back() != rest.front()) return {};
    joined.insert(joined.end(), rest.begin() + 1, rest.end() - 1);
    return joined;
}

}  // namespace

NavPolygons::NavPolygons(const NavMeshData& data) {
    for (uint32_t i = 0; i < data.TriangleCount(); ++i) {
        Corners corners(data.indices.begin() + i * 3, data.indices.begin() + i * 3 + 3);
        // Make all triangles face up. With the opposite winding, paths would cut through walls.
        if (Cross(data.Corner(i, 1) - data.Corner(i, 0), data.Corner(i, 2) - data.Corner(i, 0)).y < -1e-4f) {
            std::swap(corners[1], corners[2]);
        }
        polygons.push_back({std::move(corners), {}, {i}, data.AreaOf(i)});
        ofTriangle.push_back(i);
    }

    const auto shared = SharedEdges(polygons);
    std::vector<std::pair<Edge, std::pair<int, int>>> longestFirst(shared.begin(), shared.end());
    std::ranges::stable_sort(longestFirst, std::greater(), [&](const auto& edge) {
        return (data.vertices[edge.first.first] - data.vertices[edge.first.second]).SquaredLength();
    });
    for (const auto& [edge, triangles] : longestFirst) {
        Polygon &kept = polygons[ofTriangle[triangles.first]], &other = polygons[ofTriangle[triangles.second]];
        if (&kept == &other || kept.area != other.area) continue;
        Corners joined = Merged(kept.corners, other.corners, edge);
        if (joined.empty() || joined.size() > kMaxCorners || !FlatAndConvex(joined, data.vertices)) continue;
        kept.corners = std::move(joined);
        for (const uint32_t triangle : std::exchange(other, {}).triangles) {
            ofTriangle[triangle] = ofTriangle[triangles.first];
            kept.triangles.push_back(triangle);
        }
    }
    std::erase_if(polygons, [](const Polygon& polygon) { return polygon.corners.empty(); });

    const auto edges = SharedEdges(polygons);
    for (int index = 0; index < std::ssize(polygons); ++index) {
        Polygon& polygon = polygons[index];
        for (const uint32_t triangle : polygon.triangles) ofTriangle[triangle] = index;
        for (size_t i = 0; i < polygon.corners.size(); ++i) {
            const auto found = edges.find(EdgeOf(polygon.corners, i));
            const auto [one, other] = found == edges.end() ? std::pair(-1, -1) : found->second;
            polygon.neighbours.push_back(one == index ? other : other == index ? one : -1);
        }
    }
}

}  // namespace Quillory
