#include "ShapeMesh.h"

#include <algorithm>

namespace Quillory {

namespace {

/// The surface of a shape, centred on the origin.
struct Hull {
    struct Corner {
        Vector3 point, normal;
        /// Blends between the shape's colours, from 0 (bottom) to 1 (top). If negative, the corner's height is used
        /// instead.
        float shade = -1;
    };

    /// Connects the last `rows * columns` corners with triangles. The corners must have been added row by row.
    void JoinRows(uint32_t rows, uint32_t columns, bool closed) {
        const uint32_t first = uint32_t(corners.size()) - rows * columns;
        for (uint32_t row = 0; row + 1 < rows; ++row) {
            for (uint32_t column = 0; column + !closed < columns; ++column) {
                const uint32_t a = first + row * columns + column, b = first + row * columns + (column + 1) % columns;
                AddQuad(a, b, b + columns, a + columns);
            }
        }
    }
    void AddQuad(uint32_t a, uint32_t b, uint32_t c, uint32_t d) {
        triangles.push_back({a, b, d});
        triangles.push_back({b, c, d});
    }

    std::vector<Corner> corners;
    /// Each triangle may list its corners in either direction, because the normals determine which side is outside.
    std::vector<std::array<uint32_t, 3>> triangles;
};

Vector3 OnGlobe(float latitude, float longitude) {
    return {std::cos(latitude) * std::sin(longitude), std::sin(latitude), std::cos(latitude) * std::cos(longitude)};
}

/// Returns the number of segments for a level of detail. Doesn't reduce it below 6, because the shape would look like a
/// diamond.
uint32_t SegmentsAround(const ModelShape& shape, int level) {
    return std::max(std::min(shape.segments, 6), shape.segments * 2 / (2 + level));
}

/// Cuts a ball into eight parts and moves them to the corners of the box, which makes the faces flat and the edges
/// smooth.
Hull BoxHull(const ModelShape& shape, int level) {
    const uint32_t steps = std::max(1, shape.segments / (1 + level)), arc = steps + 1;
    const float radius = level >= 2 && shape.segments == 1 ? 0 : shape.radius;
    const Vector3 inner = shape.half - Vector3::One() * radius;
    Hull hull;
    for (uint32_t row = 0; row < 2 * arc; ++row) {
        const bool upper = row >= arc;
        for (uint32_t column = 0; column < 4 * arc; ++column) {
            const uint32_t quarter = column / arc;
            const Vector3 normal = OnGlobe((float(row % arc) / steps - !upper) * kPi / 2,
                                           (quarter + float(column % arc) / steps) * kPi / 2);
            const Vector3 side{quarter < 2 ? 1.0f : -1.0f, upper ? 1.0f : -1.0f, quarter % 3 == 0 ? 1.0f : -1.0f};
            hull.corners.push_back({Scale(side, inner) + normal * radius, normal});
        }
    }
    hull.JoinRows(2 * arc, 4 * arc, true);
    for (const uint32_t pole : {0u, (2 * arc - 1) * 4 * arc})
        hull.AddQuad(pole, pole + arc, pole + 2 * arc, pole + 3 * arc);
    return hull;
}

Hull BallHull(const ModelShape& shape, int level) {
    const uint32_t columns = SegmentsAround(shape, level), rows = columns * 2 / 3 + 1;
    const Vector3& half = shape.half;
    Hull hull;
    for (uint32_t row = 0; row < rows; ++row) {
        for (uint32_t column = 0; column < columns; ++column) {
            const Vector3 direction = OnGlobe((float(row) / (rows - 1) - 0.5f) * kPi, column * 2 * kPi / columns);
            hull.corners.push_back(
                {Scale(direction, half),
                 Vector3{direction.x / half.x, direction.y / half.y, direction.z / half.z}.Normalized()});
        }
    }
    hull.JoinRows(rows, columns, true);
    return hull;
}

/// Connects circles around the axis: over the bottom, the side and the top, and back through the hole if there is one.
Hull CylinderHull(const ModelShape& shape, int level) {
    /// A circle around the axis. `width` is relative to the shape's width. `out` and `up` are the direction of the
    /// normal.
    struct Ring {
        float width, y, out, up;
    };
    const float top = shape.half.y, radius = level >= 2 ? 0 : shape.radius, hole = shape.hole;
    const float cap = std::max(hole, 1 - radius / shape.half.x);
    std::vector<Ring> rings{{hole, -top, 0, -1},     {cap, -top, 0, -1}, {1, radius - top, 1, 0},
                            {1, top - radius, 1, 0}, {cap, top, 0, 1},   {hole, top, 0, 1}};
    if (shape.taper == 0) rings = {{0, -top, 0, -1}, {1, -top, 0, -1}, {1, -top, 1, 0}, {1, top, 1, 0}};
    if (hole > 0) rings.insert(rings.end(), {{hole, top, -1, 0}, {hole, -top, -1, 0}});

    const uint32_t columns = SegmentsAround(shape, level);
    // If the cylinder is narrower at the top, the normals of its side point slightly up.
    const float lean = (1 - shape.taper) * shape.half.x / (2 * top);
    Hull hull;
    for (const Ring& ring : rings) {
        for (uint32_t column = 0; column < columns; ++column) {
            const Vector3 direction = OnGlobe(0, (column + 0.5f) * 2 * kPi / columns);
            hull.corners.push_back({Scale(direction, shape.half) * ring.width + Vector3{0, ring.y, 0},
                                    (direction * ring.out + Vector3{0, ring.up + ring.out * lean, 0}).Normalized()});
        }
    }
    hull.JoinRows(uint32_t(rings.size()), columns, true);
    return hull;
}

/// Creates a wedge whose slope rises towards +z.
Hull RampHull(const ModelShape& shape) {
    const auto [x, y, z] = shape.half;
    Hull hull;
    const auto face = [&](const Vector3& normal, std::initializer_list<Vector3> points) {
        for (const Vector3& point : points) hull.corners.push_back({point, normal});
        hull.JoinRows(2, 2, false);
    };
    face(Vector3{0, z, -y}.Normalized(), {{-x, -y, -z}, {x, -y, -z}, {-x, y, z}, {x, y, z}});
    face(Vector3::Forward(), {{-x, -y, z}, {x, -y, z}, {-x, y, z}, {x, y, z}});
    face(Vector3::Down(), {{-x, -y, -z}, {x, -y, -z}, {-x, -y, z}, {x, -y, z}});
    for (const float side : {-x, x}) {
        face(Vector3{side, 0, 0} / x, {{side, -y, -z}, {side, -y, z}, {side, -y, -z}, {side, y, z}});
    }
    return hull;
}

/// Creates a horizontal face for the tile, and a slightly larger and lower one for the gap around it.
Hull TileHull(const ModelShape& shape) {
    Hull hull;
    const auto face = [&](uint32_t steps, float inset, float y, float shade) {
        for (uint32_t row = 0; row <= steps; ++row) {
            for (uint32_t column = 0; column <= steps; ++column) {
                const Vector3 point{(2.0f * column / steps - 1) * (shape.half.x - inset), y,
                                    (2.0f * row / steps - 1) * (shape.half.z - inset)};
                hull.corners.push_back({point, Vector3::Up(), shade});
            }
        }
        hull.JoinRows(steps + 1, steps + 1, false);
    };
    face(shape.segments, shape.radius, 0, 1);
    if (shape.radius > 0) face(1, 0, -0.012f, 0);
    return hull;
}

Hull HullOf(const ModelShape& shape, int level) {
    switch (shape.kind) {
        case ModelShape::Kind::Box: return BoxHull(shape, level);
        case ModelShape::Kind::Ball: return BallHull(shape, level);
        case ModelShape::Kind::Cylinder: return CylinderHull(shape, level);
        case ModelShape::Kind::Ramp: return RampHull(shape);
        default: return TileHull(shape);
    }
}

/// Tapers the hull, moves its corners at random, and transforms it to the model's space.
void PlaceHull(const ModelShape& shape, Hull& hull) {
    const auto salt = uint32_t(RandomAt(shape.toModel.Position(), 0) * 1e6f);
    for (Hull::Corner& corner : hull.corners) {
        Vector3& point = corner.point;
        if (corner.shade < 0) corner.shade = (point.y / shape.half.y + 1) / 2;
        const float width = Lerp(1, shape.taper, corner.shade);
        point = {point.x * width, point.y, point.z * width};
        if (shape.rough > 0) {
            const Vector3 chance{RandomAt(point, salt), RandomAt(point, salt + 1), RandomAt(point, salt + 2)};
            point += Scale(chance * 2 - Vector3::One(), shape.half) * (shape.rough * width);
        }
        point = shape.toModel.MultiplyPoint3x4(point);
        corner.normal = shape.toModel.MultiplyVector(corner.normal);
    }
}

uint32_t AddVertex(const ModelShape& shape, const Hull::Corner& corner, const Vector3& normal, MeshData& mesh) {
    mesh.vertices.push_back(corner.point);
    mesh.normals.push_back(normal);
    mesh.tangents.push_back({corner.normal.x, corner.normal.y, corner.normal.z, 0});
    mesh.colors.push_back(Color32::Of(Lerp(shape.bottom.color, shape.top.color, corner.shade).WithAlpha(1)));
    mesh.uv[1].push_back({shape.glow, Lerp(shape.bottom.team, shape.top.team, corner.shade)});
    return uint32_t(mesh.vertices.size() - 1);
}

}  // namespace

float RandomAt(const Vector3& point, uint32_t salt) {
    uint32_t sum = salt * 0x9E3779B9u + 1;
    for (const float value : {point.x, point.y, point.z}) {
        // Add an offset, so that common coordinates, such as 0.5, aren't on the edge between two steps. Otherwise, tiny
        // errors in a coordinate could change the result.
        sum = (sum ^ uint32_t(ToInt(std::floor(value * 100 + 0.437f)))) * 0x85EBCA6Bu;
        sum = (sum ^ sum >> 15) * 0xC2B2AE35u;
        sum ^= sum >> 13;
    }
    return float(sum >> 8) / (1 << 24);
}

void AppendShape(const ModelShape& shape, int level, MeshData& mesh) {
    Hull hull = HullOf(shape, level);
    PlaceHull(shape, hull);
    constexpr uint32_t kUnused = ~0u;
    std::vector<uint32_t> vertices(hull.corners.size(), kUnused);
    for (std::array<uint32_t, 3> triangle : hull.triangles) {
        const Hull::Corner &a = hull.corners[triangle[0]], &b = hull.corners[triangle[1]],
                           &c = hull.corners[triangle[2]];
        const Vector3 ab = b.point - a.point, ac = c.point - a.point;
        Vector3 normal = Cross(ab, ac);
        const float area = normal.Length();
        // Skip degenerate triangles, which have no area. They occur at poles and sharp edges.
        if (area <= 1e-4f * std::max(ab.Length(), ac.Length())) continue;
        if (Dot(normal, a.normal + b.normal + c.normal) < 0) {
            std::swap(triangle[1], triangle[2]);
            normal = -normal;
        }
        for (const uint32_t index : triangle) {
            const Hull::Corner& corner = hull.corners[index];
            if (shape.flat || vertices[index] == kUnused) {
                vertices[index] = AddVertex(shape, corner, shape.flat ? normal / area : corner.normal, mesh);
            }
            mesh.indices.push_back(vertices[index]);
        }
    }
}

}  // namespace Quillory
