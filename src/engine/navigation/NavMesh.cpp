#include "engine/navigation/NavMesh.h"

#include <recastnavigation/DetourCommon.h>

#include "engine/navigation/NavTile.h"

namespace Quillory {

namespace {

/// Tolerance in metres for rounding errors. Without it, a box of width 0 could miss the ground directly below it.
constexpr float kRounding = 0.0002f;

/// A Detour query that keeps the nearest point for which `accepts` returns true.
template <class Accepts>
class NearestPoint final : public dtPolyQuery {
public:
    NearestPoint(const NavTile& tile, const Vector3& point, Accepts& accepts)
        : mTile(tile), mPoint(point), mAccepts(accepts) {}

    void process(const dtMeshTile*, dtPoly**, dtPolyRef* polygons, int count) override {
        for (int i = 0; i < count; ++i) {
            Vector3 found;
            mTile.finder.closestPointOnPoly(polygons[i], Floats(mPoint), Floats(found), nullptr);
            const Vector3 offset = found - mPoint;
            if (offset.SquaredLength() >= mNearestSquared || !mAccepts(offset)) continue;
            mNearestSquared = offset.SquaredLength();
            nearest = {found, polygons[i]};
        }
    }

    NavLocation nearest;

private:
    const NavTile& mTile;
    const Vector3 mPoint;
    Accepts& mAccepts;
    /// Squared distance of `nearest`.
    float mNearestSquared = INFINITY;
};

/// Returns the nearest point for which `accepts` returns true. It receives the vector from `point` to a candidate. This
/// check is necessary because Detour also finds points outside the box.
template <class Accepts>
NavLocation FindNearest(const NavTile& tile, const Vector3& point, const Vector3& halfSize, uint32_t areas,
                        Accepts accepts) {
    // Reject points that are very far away: the squared distances used by Detour could overflow.
    constexpr float kMaxCoordinate = 1e9f;
    if (!(point.SquaredLength() <= kMaxCoordinate * kMaxCoordinate)) return {};
    if (!(halfSize.x >= 0 && halfSize.y >= 0 && halfSize.z >= 0)) return {};
    // Detour rounds the bounds of polygons to whole cells, so enlarge the box by one cell. Then clip it to the mesh.
    // Otherwise, Detour would visit every tile that a huge box could cover.
    const Vector3 margin = Vector3::One() * tile.cell;
    Vector3 low = point - halfSize - margin, high = point + halfSize + margin;
    dtVmax(Floats(low), Floats(tile.low));
    dtVmin(Floats(high), Floats(tile.high));
    if (low.x > high.x || low.y > high.y || low.z > high.z) return {};
    // Bit n of the flags stands for area n. There are only `kNavAreaCount` areas, so 16 bits are enough.
    dtQueryFilter filter;
    filter.setIncludeFlags(static_cast<uint16_t>(areas));
    NearestPoint<Accepts> query(tile, point, accepts);
    tile.finder.queryPolygons(Floats((low + high) / 2), Floats((high - low) / 2), &filter, &query);
    return query.nearest;
}

}  // namespace

NavMesh::NavMesh(NavMeshData data) {
    data.Check();
    mTile = std::make_unique<NavTile>(std::move(data));
}

NavMesh::~NavMesh() = default;

const NavMeshData& NavMesh::Data() const {
    return mTile->data;
}

NavLocation NavMesh::NearestInBox(const Vector3& centre, const Vector3& halfSize, uint32_t areas) const {
    return FindNearest(*mTile, centre, halfSize, areas, [&](const Vector3& offset) {
        return std::max({std::abs(offset.x) - halfSize.x, std::abs(offset.y) - halfSize.y,
                         std::abs(offset.z) - halfSize.z}) <= kRounding;
    });
}

NavLocation NavMesh::NearestInRadius(const Vector3& centre, float radius, uint32_t areas) const {
    return FindNearest(*mTile, centre, Vector3::One() * radius, areas,
                       [&](const Vector3& offset) { return offset.Length() <= radius + kRounding; });
}

NavLocation NavMesh::Below(const Vector3& point) const {
    return FindNearest(*mTile, point, {0, INFINITY, 0}, kAllAreas, [](const Vector3& offset) {
        return std::max({std::abs(offset.x), offset.y, std::abs(offset.z)}) <= kRounding;
    });
}

NavLocation NavMesh::NearestOn(NavPolygon polygon, const Vector3& point) const {
    NavLocation found{{}, polygon};
    const dtStatus status = mTile->finder.closestPointOnPoly(polygon, Floats(point), Floats(found.position), nullptr);
    return dtStatusSucceed(status) ? found : NavLocation();
}

bool NavMesh::IsValid(NavPolygon polygon) const {
    return mTile->mesh.isValidPolyRef(polygon);
}

bool NavMesh::IsLink(NavPolygon polygon) const {
    return IsValid(polygon) && polygon - mTile->first >= mTile->pieces.polygons.size();
}

std::optional<std::pair<Vector3, Vector3>> NavMesh::Portal(NavPolygon from, NavPolygon to) const {
    if (!IsValid(from) || !IsValid(to)) return std::nullopt;
    // A link, such as a jump, is stored as a polygon with two corners: its ends. If there is one, start from it,
    // because only its own data says which end touches the other polygon.
    if (IsLink(to)) std::swap(from, to);
    const dtMeshTile& tile = mTile->OnlyTile();
    const dtPoly& polygon = tile.polys[from - mTile->first];
    const auto corner = [&](int i) {
        const float* vertex = tile.verts + 3 * polygon.verts[i % polygon.vertCount];
        return Vector3{vertex[0], vertex[1], vertex[2]};
    };
    // Detour has a list of the polygon's connections to its neighbours.
    for (unsigned i = polygon.firstLink; i != DT_NULL_LINK; i = tile.links[i].next) {
        const dtLink& connection = tile.links[i];
        if (connection.ref != to) continue;
        // An edge connects a corner with the next one. A link touches its neighbour with a single corner.
        const int first = connection.edge, last = IsLink(from) ? first : first + 1;
        return std::pair(corner(first), corner(last));
    }
    return std::nullopt;
}

int NavMesh::TriangleAt(const NavLocation& location) const {
    if (!IsValid(location.polygon) || IsLink(location.polygon)) return -1;
    // Because of rounding, a point on an edge may be slightly outside all triangles. So choose the best match, instead
    // of requiring that a triangle contains the point.
    const auto matchOf = [&](uint32_t triangle) {
        const auto corner = [&](int i) { return mTile->data.Corner(triangle, i % 3) - location.position; };
        const float winding = Cross(corner(1) - corner(0), corner(2) - corner(0)).y < 0 ? -1 : 1;
        // For each edge, this value is positive if the point is on the inner side of the edge.
        float least = INFINITY;
        for (int i = 0; i < 3; ++i) least = std::min(least, winding * Cross(corner(i), corner(i + 1)).y);
        return least;
    };
    return std::ranges::max(mTile->pieces.polygons[location.polygon - mTile->first].triangles, {}, matchOf);
}

NavPolygon NavMesh::PolygonOf(int triangle) const {
    const auto& polygons = mTile->pieces.ofTriangle;
    return static_cast<size_t>(triangle) < polygons.size() ? mTile->first + polygons[triangle] : 0;
}

}  // namespace Quillory
