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

/// Creates a mesh by rotating a profile about the y axis. The points must run from bottom to top.
MeshData Revolve(const std::vector<OutlinePoint>& outline) {
    constexpr uint32_t kSides = 24;
    MeshData data;
    const float bottom = outline.front().position.y, top = outline.back().position.y;
    for (const auto& [position, normal] : outline) {
        for (uint32_t side = 0; side <= kSides; ++side) {
            const float angle = 2 * kPi * (side % kSides) / kSides, x = std::cos(angle), z = std::sin(angle);
            data.vertices.push_back({position.x * x, position.y, position.x * z});
            data.normals.push_back({normal.x * x, normal.y, normal.x * z});
            data.uv[0].push_back({float(side) / kSides, InverseLerp(bottom, top, position.y)});
        }
    }
    for (uint32_t ring = 0; ring + 1 < outline.size(); ++ring) {
        const Vector2 low = outline[ring].position, high = outline[ring + 1].position;
        for (uint32_t side = 0; side < kSides && low != high; ++side) {
            const uint32_t a = ring * (kSides + 1) + side, b = a + kSides + 1;
            if (high.x > 0) data.indices.insert(data.indices.end(), {a, b, b + 1});
            if (low.x > 0) data.indices.insert(data.indices.end(), {a, b + 1, a + 1});
        }
    }
    return data;
}

/// Creates a capsule, or a sphere if the gap is 0. Its hemispheres have a diameter of 1 m, and `gap` is the distance
/// between them.
MeshData MakeCapsule(float gap) {
    constexpr int kRings = 6;
    std::vector<OutlinePoint> outline;
    for (const int half : {-1, 1}) {
        for (int ring = 0; ring <= kRings; ++ring) {
            const int step = half < 0 ? ring - kRings : ring;
            const float angle = kPi / 2 * step / kRings;
            const Vector2 normal{std::abs(step) == kRings ? 0 : std::cos(angle), std::sin(angle)};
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
        Add("Sphere", MakeCapsule(0));
        Add("Capsule", MakeCapsule(1));
        Add("Cylinder", Revolve({{{0, -1}, {0, -1}},
                                 {{0.5f, -1}, {0, -1}},
                                 {{0.5f, -1}, {1, 0}},
                                 {{0.5f, 1}, {1, 0}},
                                 {{0.5f, 1}, {0, 1}},
                                 {{0, 1}, {0, 1}}}));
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
