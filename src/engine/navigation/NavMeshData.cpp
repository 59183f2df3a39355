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

/// Collects vertices, and merges those that are within `kWeldDistance` of each other. `Add` returns the index of the
/// vertex.
class WeldGrid {
public:
    uint32_t Add(const Vector3& vertex) {
        const Cell low = CellOf(vertex - Vector3::One() * kWeldDistance),
                   high = CellOf(vertex + Vector3::One() * kWeldDistance);
        for (int corner = 0; corner < 8; ++corner) {
            const Cell cell{(corner & 1 ? high : low)[0], (corner & 2 ? high : low)[1], (corner & 4 ? high : low)[2]};
            if (corner > 0 && cell == low) continue;
            for (auto [entry, end] = mCells.equal_range(cell); entry != end; ++entry) {
                if (Distance(kept[entry->second], vertex) < kWeldDistance) return entry->second;
            }
        }
        kept.push_back(vertex);
        return mCells.emplace(CellOf(vertex), kept.size() - 1)->second;
    }

    std::vector<Vector3> kept;

private:
    using Cell = std::array<int, 3>;

    static Cell CellOf(const Vector3& point) {
        const auto step = [](float value) { return static_cast<int>(std::floor(value * 64 + 0.5f)); };
        return {step(point.x), step(point.y), step(point.z)};
    }

    std::multimap<Cell, uint32_t> mCells;
};

}  // namespace

void NavMeshData::Check() const {
    if (indices.empty()) throw Error("it has no triangles");
    if (indices.size() % 3 != 0 || std::ranges::max(indices) >= vertices.size())
        throw Error("its triangles are invalid");
    if (!areas.empty() && (areas.size() != TriangleCount() || std::ranges::max(areas) >= kNavAreaCount)) {
        throw Error("its areas are invalid");
    }
    const auto sound = [](const NavLinkData& link) { return IsPointInRange(link.start) && IsPointInRange(link.end); };
    if (!std::ranges::all_of(vertices, IsPointInRange) || !std::ranges::all_of(links, sound)) {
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
        if (a == b || b == c || c == a) continue;
        welded.indices.insert(welded.indices.end(), {a, b, c});
        if (!areas.empty()) welded.areas.push_back(areas[triangle]);
    }
    vertices = std::move(grid.kept);
    indices = std::move(welded.indices);
    areas = std::move(welded.areas);
}

}  // namespace Quillory
