#include "battle/crowd/meshpaths/PathUtils.h"

#include "engine/math/Numbers.h"
#include "engine/navigation/NavMesh.h"

namespace Quillory {

namespace {

/// Returns a positive value if `v` points to the right of `u` when seen from above, a negative value if it points to
/// the left, and 0 if both are parallel.
float Perp2D(const Vector3& u, const Vector3& v) {
    return u.z * v.x - u.x * v.z;
}

/// Values of `StraightPathCorner::vertexSide`.
constexpr float kTurnsLeft = -1, kTurnsRight = 1, kNoTurn = 0;

struct CornerList {
    const NavMesh& mesh;
    std::span<const NavPolygon> polygons;
    size_t maxCount;
    std::vector<StraightPathCorner> corners;

    bool IsFull() const { return corners.size() >= maxCount; }
    /// Returns whether there is a corner for each polygon. A path never has more corners than that.
    bool HasCornerPerPolygon() const { return corners.size() == polygons.size(); }

    /// Adds a corner in the polygon with this index. Does nothing if the list is full.
    void Add(size_t polygon, const Vector3& position) {
        if (IsFull()) return;
        const bool isLink = mesh.IsLink(polygons[polygon]);
        corners.push_back(
            {{position, polygons[polygon]}, isLink ? StraightPathFlags::OffMeshConnection : StraightPathFlags::None});
    }

    /// Adds a corner to the path. If the path crosses links of the navigation mesh before this corner, adds the ends of
    /// these links first. `from` and `to` are the indices of the polygons that contain the previous and the new corner.
    /// `side` is the `vertexSide` of the new corner.
    void AddCorner(size_t from, size_t to, const Vector3& corner, float side) {
        for (size_t k = from; k + 1 < to; ++k) {
            const bool entersOrLeavesLink = mesh.IsLink(polygons[k]) != mesh.IsLink(polygons[k + 1]);
            if (!entersOrLeavesLink) continue;
            // A link touches its neighbouring polygon in a single point, so both ends of the portal are the same.
            if (const auto portal = mesh.Portal(polygons[k], polygons[k + 1])) Add(k + 1, portal->first);
        }
        Add(to, corner);
        // If the list is full, this changes the last corner that was added before.
        corners.back().vertexSide = side;
    }

    /// Adds the end of the path. If the last corner is at the same position, replaces it. `from` is the index of the
    /// polygon that contains this corner.
    void AddEnd(size_t from, const Vector3& end) {
        if (corners.back().location.position == end) corners.pop_back();
        if (HasCornerPerPolygon()) return;
        AddCorner(from, polygons.size() - 1, end, kNoTurn);
        if (!IsFull()) corners.back().flags = StraightPathFlags::End;
    }
};

/// One side of the funnel in the funnel algorithm: its direction from the apex, and the portal that it leads to. While
/// the direction is zero, the funnel isn't limited on this side.
struct FunnelEdge {
    Vector3 fromApex;
    size_t portal = 0;
};

}  // namespace

std::optional<std::vector<StraightPathCorner>> PathUtils::FindStraightPath(const NavMesh& mesh, const Vector3& startPos,
                                                                           const Vector3& endPos,
                                                                           std::span<const NavPolygon> polygons,
                                                                           size_t maxCount) {
    if (polygons.empty() || !mesh.IsValid(polygons.front())) return std::nullopt;
    const StraightPathCorner start{.location = {startPos, polygons.front()}, .flags = StraightPathFlags::Start};
    CornerList list{.mesh = mesh, .polygons = polygons, .maxCount = maxCount, .corners = {start}};

    // This is the funnel algorithm. A portal is the common edge of two neighbouring polygons of the corridor. The
    // funnel contains all directions from the last corner (the apex) that lead straight through all portals checked so
    // far. Each portal makes the funnel narrower. If a portal is completely to the left or right of the funnel, the
    // path must turn there.
    Vector3 apex = startPos;
    size_t apexIndex = 0;
    FunnelEdge left, right;
    for (size_t i = 1; polygons.size() >= 2 && i <= polygons.size(); ++i) {
        // After the last portal comes the end of the path.
        const bool isEnd = i == polygons.size();
        const auto portal = isEnd ? std::pair(endPos, endPos) : mesh.Portal(polygons[i - 1], polygons[i]);
        if (!portal) return std::nullopt;
        Vector3 toLeft = portal->first - apex, toRight = portal->second - apex;
        if (Perp2D(toLeft, toRight) < 0) std::swap(toLeft, toRight);

        const bool turnsLeft = Perp2D(left.fromApex, toRight) < 0;
        const bool turnsRight = Perp2D(right.fromApex, toLeft) > 0;
        if (!turnsLeft && !turnsRight) {
            if (Perp2D(left.fromApex, toLeft) >= 0) left = {toLeft, i};
            if (Perp2D(right.fromApex, toRight) <= 0) right = {toRight, i};
            continue;
        }

        // Add a corner at the side of the funnel that the path must go around. It is the new apex.
        if (list.HasCornerPerPolygon()) return list.corners;
        const FunnelEdge crossed = turnsLeft ? left : right;
        apex += crossed.fromApex;
        list.AddCorner(apexIndex, crossed.portal, apex, turnsLeft ? kTurnsLeft : kTurnsRight);
        if (list.IsFull()) return list.corners;

        // Start a new funnel there. Go back to the portal after the new corner, and check the portals from there again.
        left = right = {};
        apexIndex = crossed.portal;
        i = crossed.portal;
    }

    list.AddEnd(apexIndex, endPos);
    return list.corners;
}

}  // namespace Quillory
