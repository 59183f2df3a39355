#include "battle/crowd/meshpaths/PathUtils.h"

#include "engine/math/Numbers.h"
#include "engine/navigation/NavMesh.h"

namespace Quillory {

namespace {

float Perp2D(const Vector3& u, const Vector3& v) {
    return u.z * v.x - u.x * v.z;
}

struct CornerList {
    const NavMesh& mesh;
    std::span<const NavPolygon> polygons;
    size_t maxCount;
    std::vector<StraightPathCorner> corners;

    bool IsFull() const { return corners.size() >= maxCount; }

    void Add(size_t polygon, const Vector3& position) {
        if (IsFull()) return;
        const bool isLink = mesh.IsLink(polygons[polygon]);
        corners.push_back(
            {{position, polygons[polygon]}, isLink ? StraightPathFlags::OffMeshConnection : StraightPathFlags::None});
    }

    /// Adds a corner to the path. If the path crosses links of the navigation mesh before this corner, adds the ends of
    /// these links first.
    void AddCorner(size_t from, size_t to, const Vector3& corner, float side) {
        for (size_t k = from; k + 1 < to; ++k) {
            if (mesh.IsLink(polygons[k]) == mesh.IsLink(polygons[k + 1])) continue;
            // A link touches its neighbouring polygon in a single point, so both ends of the portal are the same.
            if (const auto portal = mesh.Portal(polygons[k], polygons[k + 1])) Add(k + 1, portal->first);
        }
        if (to < polygons.size()) Add(to, corner);
        corners.back().vertexSide = side;
    }
};

/// One side of the funnel in the funnel algorithm: its direction from the apex, and the portal that it leads to.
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
    CornerList list{mesh, polygons, maxCount, {{{startPos, polygons.front()}, StraightPathFlags::Start}}};
    Vector3 apex = startPos;
    size_t apexIndex = 0;
    FunnelEdge left, right;
    for (size_t i = 1; polygons.size() >= 2 && i <= polygons.size(); ++i) {
        const auto portal =
            i == polygons.size() ? std::pair(endPos, endPos) : mesh.Portal(polygons[i - 1], polygons[i]);
        if (!portal) return std::nullopt;
        Vector3 toLeft = portal->first - apex, toRight = portal->second - apex;
        if (Perp2D(toLeft, toRight) < 0) std::swap(toLeft, toRight);

        const bool turnsLeft = Perp2D(left.fromApex, toRight) < 0;
        if (!turnsLeft && !(Perp2D(right.fromApex, toLeft) > 0)) {
            if (Perp2D(left.fromApex, toLeft) >= 0) left = {toLeft, i};
            if (Perp2D(right.fromApex, toRight) <= 0) right = {toRight, i};
            continue;
        }
        if (list.corners.size() == polygons.size()) return list.corners;
        const FunnelEdge crossed = turnsLeft ? left : right;
        apex += crossed.fromApex;
        list.AddCorner(apexIndex, crossed.portal, apex, turnsLeft ? -1 : 1);
        if (list.IsFull()) return list.corners;
        left = right = {};
        apexIndex = i = crossed.portal;
    }
    if (list.corners.back().location.position == endPos) list.corners.pop_back();
    if (list.corners.size() == polygons.size()) return list.corners;
    list.AddCorner(apexIndex, polygons.size() - 1, endPos, 0);
    if (!list.IsFull()) list.corners.back().flags = StraightPathFlags::End;
    return list.corners;
}

}  // namespace Quillory
