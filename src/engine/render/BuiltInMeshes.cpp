#include "engine/base/Runtime.h"
#include "engine/render/Mesh.h"

namespace Quillory {

namespace {

/// Adds a 1 m square that faces along the normal.
void AddFace(MeshData& data, const Vector3& centre, const Vector3& normal) {
    const Vector3 up = normal.y == 0 ? Vector3::Up() : Vector3::Forward(), right = Cross(normal, up);
    const auto first = static_cast<uint32_t>(data.vertices.size());
    for (const Vector2 corner : {Vector2{0, 0}, {0, 1}, {1, 1}, {1, 0}}) {
        data.vertices.push_back(centre + right * (corner.x - 0.5f) + up * (corner.y - 0.5f));
        data.normals.push_back(normal);
        data.uv[0].push_back(corner);
    }
    for (const uint32_t corner : {0, 1, 2, 0, 2, 3}) data.indices.push_back(first + corner);
}

/// A point of a profile that is rotated about the y axis. `position.x` is its distance from the axis.
struct OutlinePoint {
    Vector2 position, normal;
};

/// Number of sides of round meshes.
constexpr uint32_t kSides = 24;

/// Adds a ring of vertices around the y axis. The last vertex is at the same position as the first, but at the other
/// edge of the texture. `v` is the ring's height in the texture.
void AddRing(MeshData& data, const OutlinePoint& point, float v) {
    const auto& [position, normal] = point;
    for (uint32_t side = 0; side <= kSides; ++side) {
        const float angle = 2 * kPi * (side % kSides) / kSides, x = std::cos(angle), z = std::sin(angle);
        data.vertices.push_back({position.x * x, position.y, position.x * z});
        data.normals.push_back({normal.x * x, normal.y, normal.x * z});
        data.uv[0].push_back({float(side) / kSides, v});
    }
}

/// Connects a ring with the next one by two triangles per side. If one of the rings is a point on the axis, one of
/// these triangles has no area, and is left out.
void ConnectWithNextRing(MeshData& data, uint32_t ring, float radius, float nextRadius) {
    for (uint32_t side = 0; side < kSides; ++side) {
        const uint32_t lower = ring * (kSides + 1) + side, upper = lower + kSides + 1;
        if (nextRadius > 0) data.indices.insert(data.indices.end(), {lower, upper, upper + 1});
        if (radius > 0) data.indices.insert(data.indices.end(), {lower, upper + 1, lower + 1});
    }
}

/// Creates a mesh by rotating a profile about the y axis. The points must run from bottom to top. For a sharp edge, the
/// profile contains the same position twice, with the normals of both sides.
MeshData Revolve(const std::vector<OutlinePoint>& outline) {
    MeshData data;
    const float bottom = outline.front().position.y, top = outline.back().position.y;
    for (const OutlinePoint& point : outline) AddRing(data, point, InverseLerp(bottom, top, point.position.y));
    for (uint32_t ring = 0; ring + 1 < outline.size(); ++ring) {
        const Vector2 low = outline[ring].position, high = outline[ring + 1].position;
        const bool isSharpEdge = low == high;
        if (!isSharpEdge) ConnectWithNextRing(data, ring, low.x, high.x);
    }
    return data;
}

/// Creates a capsule, or a sphere if the gap is 0. Its hemispheres have a diameter of 1 m, and `gap` is the distance
/// between them.
MeshData MakeCapsule(float gap) {
    constexpr int kRings = 6;
    std::vector<OutlinePoint> outline;
    for (const int half : {-1, 1}) {  // The lower and the upper hemisphere.
        for (int ring = 0; ring <= kRings; ++ring) {
            // From the bottom (-kRings) to the equator (0), and from there to the top (kRings).
            const int step = half < 0 ? ring - kRings : ring;
            const float angle = kPi / 2 * step / kRings;
            // At the poles, the cosine would be slightly off 0.
            const bool isPole = std::abs(step) == kRings;
            const Vector2 normal{isPole ? 0 : std::cos(angle), std::sin(angle)};
            outline.push_back({normal / 2 + Vector2{0, half * gap / 2}, normal});
        }
    }
    return Revolve(outline);
}

struct BuiltInMeshes {
    BuiltInMeshes() {
        MeshData box, quad;
        for (const Vector3& normal :
             {Vector3::Right(), Vector3::Left(), Vector3::Up(), Vector3::Down(), Vector3::Forward(), Vector3::Back()}) {
            AddFace(box, normal / 2, normal);
        }
        AddFace(quad, {}, Vector3::Back());
        Add("Box", box);
        Add("Quad", quad);
        Add("Sphere", MakeCapsule(/*gap=*/0));
        Add("Capsule", MakeCapsule(/*gap=*/1));

        const Vector2 down{0, -1}, outwards{1, 0}, up{0, 1};
        const Vector2 bottomCentre{0, -1}, bottomEdge{0.5f, -1}, topEdge{0.5f, 1}, topCentre{0, 1};
        Add("Cylinder", Revolve({{bottomCentre, down},
                                 {bottomEdge, down},
                                 {bottomEdge, outwards},
                                 {topEdge, outwards},
                                 {topEdge, up},
                                 {topCentre, up}}));
    }
    void Add(const char* name, MeshData data) {
        meshes.emplace_back(std::make_shared<Mesh>(std::move(data)))->SetName(name);
    }

    std::vector<std::shared_ptr<Mesh>> meshes;
};

}  // namespace

std::shared_ptr<Mesh> Mesh::BuiltIn(std::string_view path) {
    constexpr std::string_view kFolder = "Builtin/";
    if (!path.starts_with(kFolder)) return nullptr;
    for (const auto& mesh : Runtime::State<BuiltInMeshes>().meshes) {
        if (mesh->Name() == path.substr(kFolder.size())) return mesh;
    }
    return nullptr;
}

}  // namespace Quillory
