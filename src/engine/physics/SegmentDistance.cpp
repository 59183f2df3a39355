#include "engine/physics/SegmentDistance.h"

#include <algorithm>

namespace Quillory {

Facet::Facet(const btVector3* points) : corners{points[0], points[1], points[2]} {
    const Vector3d outside = (corners[1] - corners[0]).Cross(corners[2] - corners[0]);
    if (const double length = outside.Length(); length > 1e-12) normal = outside * (1 / length);
}

bool Facet::Covers(const Vector3d& point, double slack) const {
    for (int i = 0; i < 3; ++i) {
        const Vector3d edge = corners[(i + 1) % 3] - corners[i];
        const double inward = edge.Cross(point - corners[i]).Dot(normal);
        if (inward < 0 && inward * inward > slack * slack * edge.Dot(edge)) return false;
    }
    return normal.Dot(normal) > 0;
}

SegmentDistance SegmentDistance::ToBox(const Segment& segment, const Vector3d& half) {
    const Vector3d along = segment.to - segment.from;
    const auto at = [&](double part) {
        const Vector3d p = segment.from + along * part;
        const Vector3d nearest{std::clamp(p.x, -half.x, half.x), std::clamp(p.y, -half.y, half.y),
                               std::clamp(p.z, -half.z, half.z)};
        return SegmentDistance{nearest, p - nearest};
    };
    // Find the minimum of the squared distance, where its slope is zero. The slope never decreases along the segment,
    // and is linear between the points where the segment crosses the plane of a face. Use these points to narrow down
    // the search.
    const auto slope = [&](double part) { return at(part).offset.Dot(along); };
    double low = 0, lowSlope = slope(0);
    if (lowSlope >= 0) return at(0);
    double high = 1, highSlope = slope(1);
    if (highSlope <= 0) return at(1);
    for (int axis = 0; axis < 3; ++axis) {
        if (along[axis] == 0) continue;
        for (const double face : {-half[axis], half[axis]}) {
            const double part = (face - segment.from[axis]) / along[axis];
            if (part <= low || part >= high) continue;
            const double slopeHere = slope(part);
            (slopeHere < 0 ? low : high) = part;
            (slopeHere < 0 ? lowSlope : highSlope) = slopeHere;
        }
    }
    return at(low + (high - low) * lowSlope / (lowSlope - highSlope));
}

SegmentDistance SegmentDistance::ToSegment(const Segment& segment, const Segment& shape) {
    const Vector3d u = segment.to - segment.from, v = shape.to - shape.from, between = segment.from - shape.from;
    const double uu = u.Dot(u), uv = u.Dot(v), vv = v.Dot(v), ua = u.Dot(between), va = v.Dot(between);
    const auto part = [](double above, double below) { return below > 0 ? std::clamp(above / below, 0.0, 1.0) : 0; };
    // Find the nearest points of the two lines, then clamp each to its segment in turn.
    double onSegment = part(uv * va - vv * ua, uu * vv - uv * uv);
    const double onShape = part(uv * onSegment + va, vv);
    onSegment = part(uv * onShape - ua, uu);
    const Vector3d point = shape.from + v * onShape;
    return {point, segment.from + u * onSegment - point};
}

SegmentDistance SegmentDistance::ToFacet(const Segment& segment, const Facet& facet) {
    const double from = facet.Height(segment.from), to = facet.Height(segment.to);
    // If the segment's nearest point to the plane is directly above or below the triangle, it is also the nearest to
    // the triangle.
    const double part = from * to < 0 ? from / (from - to) : std::abs(to) < std::abs(from) ? 1 : 0;
    const Vector3d lowest = segment.from + (segment.to - segment.from) * part;
    if (facet.Covers(lowest)) {
        const Vector3d offset = facet.normal * (from + (to - from) * part);
        return {lowest - offset, offset};
    }
    SegmentDistance nearest = ToSegment(segment, {facet.corners[2], facet.corners[0]});
    for (int i = 0; i < 2; ++i) {
        const SegmentDistance gap = ToSegment(segment, {facet.corners[i], facet.corners[i + 1]});
        if (gap.offset.Dot(gap.offset) < nearest.offset.Dot(nearest.offset)) nearest = gap;
    }
    return nearest;
}

}  // namespace Quillory
