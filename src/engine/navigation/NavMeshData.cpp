#include "engine/navigation/NavMeshData.h"

#include "engine/navigation/NavPath.h"

namespace Quillory {

namespace {

constexpr float kWeldDistance = 0.001f;

bool IsPointInRange(const Vector3& point) {
    constexpr float kMaxCoordinate = 100'000;
    return std::abs(point.x) < kMaxCoordinate && std::abs(point.y) < kMaxCoordinate &&
           std::abs(point.z) < kMaxCoordinate;
}

/// Collects vertices, and merges those that are within `kWeldDistance` of each other. To find them quickly, space is
/// divided into cells.
class WeldGrid {
public:
    /// Returns the index of a vertex in `kept` that is close enough to this one. If there is none, adds the vertex.
    uint32_t Add(const Vector3& vertex) {
        // Search all cells that are within `kWeldDistance` of the vertex: usually one, and at most two along each axis.
        const Cell low = CellOf(vertex - Vector3::One() * kWeldDistance);
        const Cell high = CellOf(vertex + Vector3::One() * kWeldDistance);
        for (int z = low[2]; z <= high[2]; ++z) {
            for (int y = low[1]; y <= high[1]; ++y) {
                for (int x = low[0]; x <= high[0]; ++x) {
                    if (const auto found = FindInCell({x, y, z}, vertex)) return *found;
                }
            }
        }
        const auto newIndex = static_cast<uint32_t>(kept.size());
        kept.push_back(vertex);
        mVerticesByCell.emplace(CellOf(vertex), newIndex);
        return newIndex;
    }

    std::vector<Vector3> kept;

private:
    using Cell = std::array<int, 3>;

    static Cell CellOf(const Vector3& point) {
        constexpr float kCellsPerMetre = 64;
        const auto step = [](float value) { return static_cast<int>(std::floor(value * kCellsPerMetre + 0.5f)); };
        return {step(point.x), step(point.y), step(point.z)};
    }

    std::optional<uint32_t> FindInCell(const Cell& cell, const Vector3& vertex) const {
        for (auto [entry, end] = mVerticesByCell.equal_range(cell); entry != end; ++entry) {
            const uint32_t index = entry->second;
            if (Distance(kept[index], vertex) < kWeldDistance) return index;
        }
        return std::nullopt;
    }

    /// Indices of the vertices in `kept`.
    std::multimap<Cell, uint32_t> mVerticesByCell;
};

}  // namespace

void NavMeshData::Check() const {
    if (indices.empty()) throw Error("it has no triangles");
    if (indices.size() % 3 != 0 || std::ranges::max(indices) >= vertices.size())
        throw Error("its triangles are invalid");
    if (!areas.empty() && (areas.size() != TriangleCount() || std::ranges::max(areas) >= kNavAreaCount)) {
        throw Error("its areas are invalid");
    }
    const auto isLinkInRange = [](const NavLinkData& link) {
        return IsPointInRange(link.start) && IsPointInRange(link.end);
    };
    if (!std::ranges::all_of(vertices, IsPointInRange) || !std::ranges::all_of(links, isLinkInRange)) {
        throw Error("a point is too far from the origin");
    }
}

void NavMeshData::Weld() {
    Check();
    WeldGrid grid;
    NavMeshData welded;
    for (size_t triangle = 0; triangle < TriangleCount(); ++triangle) {
        const uint32_t a = grid.Add(Corner(triangle, 0)), b = grid.Add(Corner(triangle, 1)),
                       c = grid.Add(Corner(triangle, 2));
        const bool hasCollapsed = a == b || b == c || c == a;
        if (hasCollapsed) continue;
        welded.indices.insert(welded.indices.end(), {a, b, c});
        if (!areas.empty()) welded.areas.push_back(areas[triangle]);
    }
    vertices = std::move(grid.kept);
    indices = std::move(welded.indices);
    areas = std::move(welded.areas);
}

}  // namespace Quillory
