#include <BulletCollision/CollisionDispatch/btInternalEdgeUtility.h>

#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"
#include "engine/physics/Collider.h"
#include "engine/physics/ColliderShape.h"
#include "engine/render/Mesh.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

namespace {

/// Describes the triangles for Bullet, which doesn't copy the vertices and indices.
btIndexedMesh ViewOf(const ColliderShape::Triangles& triangles) {
    btIndexedMesh mesh;
    mesh.m_numTriangles = static_cast<int>(triangles.indices.size() / 3);
    mesh.m_triangleIndexBase = reinterpret_cast<const unsigned char*>(triangles.indices.data());
    mesh.m_triangleIndexStride = 3 * sizeof(int);
    mesh.m_numVertices = static_cast<int>(triangles.vertices.size());
    mesh.m_vertexBase = reinterpret_cast<const unsigned char*>(triangles.vertices.data());
    mesh.m_vertexStride = sizeof(Vector3);
    return mesh;
}

/// Returns null if the triangles are invalid. There must be at least one.
std::shared_ptr<ColliderShape> ShapeOfTriangles(std::span<const Vector3> vertices, std::span<const uint32_t> indices,
                                                const Vector3& scale) {
    // Bullet's tree stores the index of a triangle in 21 bits.
    constexpr size_t kMaxTriangles = 1 << 21;
    auto triangles = std::make_unique<ColliderShape::Triangles>();
    for (const Vector3& vertex : vertices) triangles->vertices.push_back(Scale(vertex, scale));
    const bool isValid =
        indices.size() % 3 == 0 && indices.size() / 3 < kMaxTriangles && std::ranges::max(indices) < vertices.size() &&
        std::ranges::all_of(triangles->vertices, [](const Vector3& vertex) { return IsInRange(ToBullet(vertex)); });
    if (!isValid) return nullptr;
    triangles->indices.assign(indices.begin(), indices.end());
    // Mirroring turns triangles inside out, so reverse their corners.
    if (scale.x * scale.y * scale.z < 0) std::ranges::reverse(triangles->indices);

    triangles->view.addIndexedMesh(ViewOf(*triangles));
    auto form = std::make_unique<btBvhTriangleMeshShape>(&triangles->view, /*useQuantizedAabbCompression=*/true);
    form->setMargin(ColliderShape::kMargin);
    // With this information, `AdjustContact` keeps bodies from getting caught on the edges between triangles.
    btGenerateInternalEdgeInfo(form.get(), &triangles->edges);
    auto shape = std::make_shared<ColliderShape>();
    shape->form = std::move(form);
    shape->triangles = std::move(triangles);
    return shape;
}

/// Lets colliders with the same mesh and scale share one shape.
struct SharedShapes {
    using Key = std::tuple<const Mesh*, uint32_t, float, float, float>;
    struct Entry {
        std::weak_ptr<const Mesh> mesh;
        std::weak_ptr<const ColliderShape> shape;
    };

    /// Returns the shape for a mesh at the given scale, and creates it if no collider uses it yet. Null if the
    /// triangles or the scale are invalid.
    std::shared_ptr<const ColliderShape> Of(const std::shared_ptr<const Mesh>& mesh, const Vector3& scale) {
        if (!scale.Finite()) return nullptr;
        // Now and then, remove the entries of shapes that no collider uses any more.
        if (entries.size() > maxEntries) {
            std::erase_if(entries, [](const auto& entry) { return entry.second.shape.expired(); });
            maxEntries = 2 * entries.size() + 16;
        }
        Entry& entry = entries[{mesh.get(), mesh->Revision(), scale.x, scale.y, scale.z}];
        // If the mesh of this entry was destroyed, the given mesh is a new one that happens to have the same address.
        const bool isSameMesh = !entry.mesh.expired();
        auto shape = isSameMesh ? entry.shape.lock() : nullptr;
        if (!shape) shape = ShapeOfTriangles(mesh->Data().vertices, mesh->Data().indices, scale);
        entry = {mesh, shape};
        return shape;
    }

    std::map<Key, Entry> entries;
    /// Number of entries above which the unused ones are removed.
    size_t maxEntries = 0;
};

}  // namespace

void MeshCollider::SetMesh(std::vector<Vector3> vertices, std::vector<uint32_t> triangles) {
    mMesh = nullptr;
    mVertices = std::move(vertices);
    mTriangles = std::move(triangles);
    Reshape();
}

void MeshCollider::SetSharedMesh(AssetRef<Mesh> mesh) {
    SetMesh({}, {});
    mMesh = std::move(mesh);
}

std::shared_ptr<const ColliderShape> MeshCollider::MakeShape(const Vector3& scale) const {
    if (mMesh ? mMesh->Data().indices.empty() : mTriangles.empty()) return nullptr;
    const auto shape = mMesh ? Runtime::State<SharedShapes>().Of(mMesh.Share(), scale)
                             : ShapeOfTriangles(mVertices, mTriangles, scale);
    if (!shape) Debug::LogError("The collider of {0} has invalid triangles", Object().Name());
    return shape;
}

REGISTER_COMPONENT(MeshCollider)

}  // namespace Quillory
