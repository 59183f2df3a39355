#include "engine/shapes/ShapeTriangles.h"

#include <numbers>

namespace Quillory {

namespace {

constexpr float kHalfTurn = std::numbers::pi_v<float>;

/// A point on the edge of a shape. The edge is soft: it fades out along the vector `fade`, which points away from the
/// shape, and is one pixel long.
struct RimPoint {
    Vector3 position, fade;
};

Vector3 DirectionAt(float angle) {
    return {std::cos(angle), std::sin(angle), 0};
}

class ShapeTessellator {
public:
    ShapeTessellator(ShapeTriangles& out, const Shape& shape, const Matrix4x4& matrix, const ShapeView& view)
        : mOut(out),
          mShape(shape),
          mMatrix(matrix),
          mView(view),
          mColor(Blended(shape.color)),
          mScale((matrix.Column(0).Xyz().Length() + matrix.Column(1).Xyz().Length()) / 2),
          mNormal(Cross(matrix.Column(0).Xyz(), matrix.Column(1).Xyz()).Normalized()) {}

    void Tessellate(std::span<const Vector3> points) {
        switch (mShape.kind) {
            case ShapeKind::Line: return Line(World(points[0]), World(points[1]));
            case ShapeKind::Ring: return Arc(0, 2 * kHalfTurn);
            case ShapeKind::Arc: return Arc(std::min(mShape.from, mShape.to), std::abs(mShape.to - mShape.from));
            case ShapeKind::Disc: return Disc();
            case ShapeKind::Triangle:
            case ShapeKind::TriangleBorder: return Triangle({points[0], points[1], points[2]});
            case ShapeKind::Polyline: return Polyline(points);
        }
    }

private:
    Color Blended(const Color& color) const {
        return mShape.style.blend == ShapeBlend::Opaque ? color.WithAlpha(1) : color;
    }
    Vector3 World(const Vector3& point) const { return mMatrix.MultiplyPoint3x4(point); }

    float WorldLength(float length, ShapeUnit unit, const Vector3& at) const {
        if (unit == ShapeUnit::World) return length * mScale;
        return length * mView.PixelAt(at) * (unit == ShapeUnit::Pixels ? 1 : mView.shorterSide / 100);
    }

    /// Returns the stroke width in world space. A stroke thinner than a pixel is drawn one pixel wide, but more
    /// transparent.
    float StrokeAt(const Vector3& at) {
        const float width = WorldLength(mShape.thickness, mShape.style.thicknessUnit, at), pixel = mView.PixelAt(at);
        mColor = Blended(mShape.color);
        mColor.a *= Clamp01(width / pixel);
        return std::max(width, pixel);
    }

    /// Returns the number of segments needed to approximate a circle or arc.
    int Segments(float pixelRadius, float sweep) const {
        // Maximum distance in pixels between a segment and the exact arc.
        const float stray = mShape.style.detail == ShapeDetail::Low ? 0.3f : 0.1f;
        return std::clamp(ToInt(std::ceil(sweep * std::sqrt(pixelRadius / (8 * stray)))), 2, 128);
    }

    /// Converts a rim point in the plane of the shape to world space. `outward` is a unit vector in that plane, and
    /// points away from the shape.
    RimPoint RimInPlane(const Vector3& point, const Vector3& outward) const {
        const Vector3 position = World(point);
        return {.position = position, .fade = mMatrix.MultiplyVector(outward) * (mView.PixelAt(position) / mScale)};
    }

    uint32_t Count() const { return uint32_t(mOut.positions.size()); }

    void AddVertex(const Vector3& position, const Color& color) {
        mOut.positions.push_back(position);
        mOut.colors.push_back(color);
    }

    /// Adds a row of vertices, and connects it to the previous row with triangles.
    void AddRow(std::initializer_list<std::pair<Vector3, Color>> row) {
        const uint32_t first = Count(), width = uint32_t(row.size());
        for (const auto& [position, color] : row) AddVertex(position, color);
        for (uint32_t i = first; mHasRow && i + 1 < first + width; ++i) {
            mOut.indices.insert(mOut.indices.end(), {i - width, i - width + 1, i + 1, i + 1, i, i - width});
        }
        mHasRow = true;
    }

    /// Adds the next rim point of a convex area, which is filled from its centre.
    void AddSpoke(const Vector3& centre, const Color& centreColor, const RimPoint& rim) {
        AddRow({{centre, centreColor},
                {rim.position - rim.fade / 2, mColor},
                {rim.position + rim.fade / 2, mColor.WithAlpha(0)}});
    }

    /// Adds the next cross-section of a stroke.
    void AddSection(const RimPoint& a, const RimPoint& b, float opacity = 1) {
        const Color full = mColor.WithAlpha(mColor.a * opacity), clear = mColor.WithAlpha(0);
        AddRow({{a.position + a.fade / 2, clear},
                {a.position - a.fade / 2, full},
                {b.position - b.fade / 2, full},
                {b.position + b.fade / 2, clear}});
    }

    /// Returns the direction in which a line is widened into a stroke: across the line, and either in the plane of the
    /// shape, if it is flat, or facing the camera. `along` is the direction of the line, and `at` is a point on it.
    Vector3 SideOf(const Vector3& along, const Vector3& at) const {
        const bool flat = mShape.style.lineGeometry == LineGeometry::Flat;
        const Vector3 normal = flat ? mNormal : mView.DirectionTo(at);
        for (const Vector3& direction : {along, Vector3::Right(), Vector3::Up()}) {
            if (const Vector3 side = Cross(normal, direction).Normalized(); side.SquaredLength() > 0) return side;
        }
        return {};
    }

    /// A line with round ends is convex, so it is filled from its centre. Its rim consists of two half circles.
    void Line(const Vector3& from, const Vector3& to) {
        // `side` points across the line, and `ahead` along it. A flat line is in the plane of the shape, any other one
        // faces the camera.
        const bool isFlat = mShape.style.lineGeometry == LineGeometry::Flat;
        const Vector3 centre = (from + to) / 2, side = SideOf((to - from).Normalized(), centre);
        const Vector3 ahead = Cross(side, isFlat ? mNormal : mView.DirectionTo(centre));
        // Adds the rim point in the given direction from an end of the line. At angle 0, it is at the line's side.
        const auto addRimPoint = [&](const Vector3& end, float radius, float angle) {
            const Vector3 direction = DirectionAt(angle), outward = side * direction.x + ahead * direction.y;
            AddSpoke(centre, mColor, {.position = end + outward * radius, .fade = outward * mView.PixelAt(end)});
        };
        const auto addHalfCircle = [&](const Vector3& end, float startAngle) {
            const float radius = StrokeAt(end) / 2;
            const int segments = Segments(radius / mView.PixelAt(end), kHalfTurn);
            for (int i = 0; i <= segments; ++i) addRimPoint(end, radius, startAngle + kHalfTurn * i / segments);
        };
        addHalfCircle(to, 0);
        addHalfCircle(from, kHalfTurn);
        // Return to the first point.
        addRimPoint(to, StrokeAt(to) / 2, /*angle=*/0);
    }

    /// Adds a stroke along a part of a circle: from the angle `start` to `start + sweep`.
    void Arc(float start, float sweep) {
        const Vector3 centre = mMatrix.Position();
        // Dividing by `mScale` converts lengths from world space to the plane of the shape.
        const float radius = WorldLength(mShape.radius, mShape.style.radiusUnit, centre) / mScale;
        if (!(radius > 0 && sweep > 0)) return;
        const float halfWidth = StrokeAt(centre) / mScale / 2, pixel = mView.PixelAt(centre) / mScale;
        const float innerRadius = radius - halfWidth, outerRadius = radius + halfWidth;
        const auto addSection = [&](float angle, float opacity) {
            const Vector3 outward = DirectionAt(angle);
            // Half of the pixel in which the inner edge fades out is inside the hole. If there is no room for it, the
            // stroke reaches the centre.
            const bool hasHole = innerRadius > pixel / 2;
            AddSection(hasHole ? RimInPlane(outward * innerRadius, -outward) : RimPoint{centre},
                       RimInPlane(outward * outerRadius, outward), opacity);
        };

        // The ends of an open arc fade out over one pixel, like its sides. `halfFade` is the angle of half a pixel.
        constexpr float kFullTurn = 2 * kHalfTurn;
        sweep = std::min(sweep, kFullTurn);
        const bool isOpen = sweep < kFullTurn;
        const float halfFade = isOpen ? std::min(pixel / radius, sweep) / 2 : 0;
        const float opaqueStart = start + halfFade, opaqueSweep = sweep - 2 * halfFade;
        const int segments = Segments(outerRadius / pixel, sweep);
        if (isOpen) addSection(start - halfFade, 0);
        for (int i = 0; i <= segments; ++i) addSection(opaqueStart + opaqueSweep * i / segments, 1);
        if (isOpen) addSection(start + sweep + halfFade, 0);
    }

    /// Adds a filled circle.
    void Disc() {
        const Vector3 centre = mMatrix.Position();
        const float radius = WorldLength(mShape.radius, mShape.style.radiusUnit, centre);
        if (!(radius > 0)) return;
        // A gradient runs from the centre to the rim, which is drawn in `mColor`.
        const bool hasGradient = mShape.style.gradientFill;
        const Color centreColor = hasGradient ? Blended(mShape.style.gradientStart) : mColor;
        if (hasGradient) mColor = Blended(mShape.style.gradientEnd);
        // Even a tiny disc should look round.
        constexpr int kMinSegments = 8;
        const int segments = std::max(Segments(radius / mView.PixelAt(centre), 2 * kHalfTurn), kMinSegments);
        for (int i = 0; i <= segments; ++i) {
            // The last point is the first one again.
            const Vector3 outward = DirectionAt(2 * kHalfTurn * (i % segments) / segments);
            AddSpoke(centre, centreColor, RimInPlane(outward * (radius / mScale), outward));
        }
    }

    /// The border is inside the triangle. The border and the rounded corners are both created by shrinking the triangle
    /// towards the centre of its incircle.
    void Triangle(std::array<Vector3, 3> corners) {
        // Sort the corners anticlockwise.
        if (Cross(corners[1] - corners[0], corners[2] - corners[0]).z < 0) std::swap(corners[1], corners[2]);

        // The centre of the incircle is the mean of the corners, weighted with the lengths of the opposite sides.
        float perimeter = 0;
        Vector3 centre;
        for (int i = 0; i < 3; ++i) {
            const float oppositeSide = Distance(corners[(i + 1) % 3], corners[(i + 2) % 3]);
            perimeter += oppositeSide;
            centre += corners[i] * oppositeSide;
        }
        centre = centre / perimeter;
        const float inradius = Cross(corners[1] - corners[0], corners[2] - corners[0]).z / perimeter;
        if (!(inradius > 0)) return;

        const float cornerRadius = Clamp01(mShape.roundness) * inradius;
        const bool isFilled = mShape.kind == ShapeKind::Triangle;
        const float border = isFilled ? inradius : StrokeAt(World(centre)) / mScale;
        const float pixel = mView.PixelAt(World(centre)) / mScale;
        const auto addPoint = [&](const Vector3& corner, const Vector3& outward) {
            // Returns the point at the given depth inside the triangle's edge; a negative depth is outside.
            const auto pointAt = [&](float depth) {
                // Shrink the triangle at least by the radius of its corners, and then go back outwards.
                const float inset = std::max(depth, cornerRadius);
                return World(corner + (centre - corner) * Clamp01(inset / inradius) + outward * (inset - depth));
            };
            // Returns the edge between an opaque and a transparent depth.
            const auto rimBetween = [&](float opaque, float clear) {
                return RimPoint{(pointAt(opaque) + pointAt(clear)) / 2, pointAt(clear) - pointAt(opaque)};
            };
            const RimPoint outer = rimBetween(pixel / 2, -pixel / 2);
            const bool hasHole = border + pixel / 2 < inradius;
            if (hasHole) AddSection(rimBetween(border - pixel / 2, border + pixel / 2), outer);
            else AddSpoke(World(centre), mColor, outer);
        };

        // At each corner, turn from the normal of the side before it to that of the side after it. In the end, return
        // to the first point.
        for (int i = 0; i <= 3; ++i) {
            const Vector3 corner = corners[i % 3];
            const Vector3 sideBefore = corner - corners[(i + 2) % 3], sideAfter = corners[(i + 1) % 3] - corner;
            const float startAngle = std::atan2(-sideBefore.x, sideBefore.y);
            const float turn = std::atan2(Cross(sideBefore, sideAfter).z, Dot(sideBefore, sideAfter));
            const int segments = Segments(cornerRadius / pixel, turn);
            const int lastSegment = i < 3 ? segments : 0;
            for (int k = 0; k <= lastSegment; ++k) addPoint(corner, DirectionAt(startAngle + turn * k / segments));
        }
    }

    /// Adds a stroke along the line through these points.
    void Polyline(std::span<const Vector3> points) {
        // At a bend, the outer corner sticks out. At sharp bends, limit its distance to this multiple of half the
        // width.
        constexpr float kMaxMitre = 3;
        // The directions in which the lines before and after the current point are widened. At the first point,
        // `sideBefore` is zero. At the last one, both are equal.
        Vector3 sideBefore, sideAfter;
        for (size_t i = 0; i < points.size(); ++i) {
            const bool isLast = i + 1 == points.size();
            // Of several equal points, only use the last one, because there is no direction between them.
            if (!isLast && points[i + 1] == points[i]) continue;
            const Vector3 at = World(points[i]);
            if (!isLast) sideAfter = SideOf((World(points[i + 1]) - at).Normalized(), at);

            // Widen the stroke halfway between the two directions. The sharper the bend, the farther away is its
            // corner. If the line turns back the way it came, there is no direction halfway.
            const Vector3 halfway = (sideBefore + sideAfter).Normalized();
            Vector3 side = sideAfter;
            if (halfway.SquaredLength() > 0) side = halfway / std::max(Dot(halfway, sideAfter), 1 / kMaxMitre);
            const float halfWidth = StrokeAt(at) / 2, pixel = mView.PixelAt(at);
            AddSection({at - side * halfWidth, side * -pixel}, {at + side * halfWidth, side * pixel});
            sideBefore = sideAfter;
        }
    }

    ShapeTriangles& mOut;
    const Shape& mShape;
    const Matrix4x4& mMatrix;
    const ShapeView& mView;
    Color mColor;
    /// Scale from the shape's plane to world space.
    float mScale;
    Vector3 mNormal;
    bool mHasRow = false;
};

}  // namespace

float ShapeView::PixelAt(const Vector3& point) const {
    constexpr float kMinDistance = 0.01f;
    return orthographic ? pixel : pixel * std::max(Dot(point - eye, forward), kMinDistance);
}

void ShapeTriangles::Clear() {
    positions.clear();
    colors.clear();
    indices.clear();
}

void ShapeTriangles::Add(const Shape& shape, std::span<const Vector3> points, const Matrix4x4& matrix,
                         const ShapeView& view) {
    const bool isStroke = shape.kind != ShapeKind::Disc && shape.kind != ShapeKind::Triangle;
    if (isStroke && !(shape.thickness > 0)) return;
    const size_t vertexCount = positions.size(), indexCount = indices.size();
    ShapeTessellator(*this, shape, matrix, view).Tessellate(points);
    const bool isValid = std::all_of(positions.begin() + vertexCount, positions.end(),
                                     [](const Vector3& position) { return position.Finite(); });
    if (isValid) return;
    // Remove the new triangles again.
    positions.resize(vertexCount);
    colors.resize(vertexCount);
    indices.resize(indexCount);
}

}  // namespace Quillory
