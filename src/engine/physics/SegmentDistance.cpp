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
    // `part` is a position on the segment, from 0 (start) to 1 (end).
    const Vector3d along = segment.to - segment.from;
    const auto at = [&](double part) {
        const Vector3d p = segment.from + along * part;
        const Vector3d nearest{std::clamp(p.x, -half.x, half.x), std::clamp(p.y, -half.y, half.y),
                               std::clamp(p.z, -half.z, half.z)};
        return SegmentDistance{nearest, p - nearest};
    };
    // Find the minimum of the squared distance, where its slope is zero. The slope never decreases along the segment.
    // If it is already positive at the start, or still negative at the end, the minimum is there.
    const auto slope = [&](double part) { return at(part).offset.Dot(along); };
    double low = 0, lowSlope = slope(0);
    if (lowSlope >= 0) return at(0);
    double high = 1, highSlope = slope(1);
    if (highSlope <= 0) return at(1);

    // Otherwise, the minimum is between `low` and `high`. Narrow this range down with the points where the segment
    // crosses the plane of a face.
    for (int axis = 0; axis < 3; ++axis) {
        if (along[axis] == 0) continue;
        for (const double face : {-half[axis], half[axis]}) {
            const double part = (face - segment.from[axis]) / along[axis];
            if (part <= low || part >= high) continue;
            const double slopeHere = slope(part);
            if (slopeHere < 0) {
                low = part;
                lowSlope = slopeHere;
            } else {
                high = part;
                highSlope = slopeHere;
            }
        }
    }

    // Between two such points, the slope changes linearly, so the position where it is zero can be calculated.
    return at(low + (high - low) * lowSlope / (lowSlope - highSlope));
}

SegmentDistance SegmentDistance::ToSegment(const Segment& segment, const Segment& shape) {
    // The points of the two lines are `segment.from + u * onSegment` and `shape.from + v * onShape`. `uv` stands for
    // the dot product of `u` and `v`, and so on; `w` is the vector between the starts of the segments.
    const Vector3d u = segment.to - segment.from, v = shape.to - shape.from, w = segment.from - shape.from;
    const double uu = u.Dot(u), uv = u.Dot(v), vv = v.Dot(v), uw = u.Dot(w), vw = v.Dot(w);
    // The divisor is 0 if the lines are parallel, or if a segment is a single point. In that case, use the start: any
    // position will do.
    const auto clampedRatio = [](double dividend, double divisor) {
        return divisor > 0 ? std::clamp(dividend / divisor, 0.0, 1.0) : 0;
    };

    // Find the point of the first line that is nearest to the other line, and clamp it to its segment. Then find the
    // point of `shape` that is nearest to it, and finally the point of `segment` that is nearest to that one.
    double onSegment = clampedRatio(uv * vw - vv * uw, uu * vv - uv * uv);
    const double onShape = clampedRatio(uv * onSegment + vw, vv);
    onSegment = clampedRatio(uv * onShape - uw, uu);
    const Vector3d point = shape.from + v * onShape;
    return {.point = point, .offset = segment.from + u * onSegment - point};
}

SegmentDistance SegmentDistance::ToFacet(const Segment& segment, const Facet& facet) {
    // Find the point of the segment that is nearest to the plane of the triangle: where the segment crosses the plane,
    // or one of its ends.
    const double startHeight = facet.Height(segment.from), endHeight = facet.Height(segment.to);
    const bool crossesPlane = startHeight * endHeight < 0;
    double part = 0;
    if (crossesPlane) part = startHeight / (startHeight - endHeight);
    else if (std::abs(endHeight) < std::abs(startHeight)) part = 1;
    const Vector3d nearestToPlane = segment.from + (segment.to - segment.from) * part;

    // If this point is directly above or below the triangle, it is also the nearest to the triangle.
    if (facet.Covers(nearestToPlane)) {
        const Vector3d offset = facet.normal * (startHeight + (endHeight - startHeight) * part);
        return {.point = nearestToPlane - offset, .offset = offset};
    }

    // Otherwise, the nearest point of the triangle is on one of its edges. This is true even if another part of the
    // segment is above the triangle: from there, the segment comes nearer to the plane until it passes over an edge.
    SegmentDistance nearest = ToSegment(segment, {facet.corners[2], facet.corners[0]});
    for (int i = 0; i < 2; ++i) {
        const SegmentDistance gap = ToSegment(segment, {facet.corners[i], facet.corners[i + 1]});
        if (gap.offset.Dot(gap.offset) < nearest.offset.Dot(nearest.offset)) nearest = gap;
    }
    return nearest;
}

}  // namespace Quillory
