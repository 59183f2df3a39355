#pragma once

#include "engine/content/AssetRef.h"
#include "engine/math/Bounds.h"
#include "engine/render/MeshData.h"

namespace Quillory {

class Mesh;

/// One sub-mesh that goes into a combined mesh.
struct CombineInstance {
    const Mesh* mesh = nullptr;
    size_t subMesh = 0;
    Matrix4x4 transform;
};

struct CombineSettings {
    /// Else each instance becomes a sub-mesh.
    bool mergeSubMeshes = true;
    /// Else each instance brings all vertices of its mesh, in their order.
    bool usedVerticesOnly = false;
};

/// A shape that renderers and colliders share. Its data is always free of faults.
class Mesh : public SharedAsset {
public:
    static constexpr std::string_view kAssetKind = "mesh";

    /// False once only the drawing needs its data.
    bool isReadable = true;

    Mesh() = default;
    explicit Mesh(MeshData data) { SetData(std::move(data)); }
    explicit Mesh(const AssetSource& source);

    /// "Builtin/Box", "Builtin/Sphere" (both 1 m), "Builtin/Capsule", "Builtin/Cylinder" (1 m wide, 2 m high) and
    /// "Builtin/Quad" (1 m, seen from -z), each around the origin. None for any other path.
    static std::shared_ptr<Mesh> BuiltIn(std::string_view path);
    /// The bones of the instances follow each other. Blend shapes are left out, and so are instances without a mesh.
    static MeshData Combine(std::span<const CombineInstance> instances, const CombineSettings& settings = {});

    const MeshData& Data() const { return mData; }
    /// Data with a fault is an error line and leaves the mesh empty.
    bool SetData(MeshData data) {
        mData = std::move(data);
        return Accept();
    }
    /// The same for a change in place: `mesh.Edit([&](MeshData& data) { data.uv[0] = uv; })`.
    template <class Change>
    bool Edit(Change&& change) {
        change(mData);
        return Accept();
    }
    /// Changes with every write.
    uint32_t Revision() const { return mRevision; }

    size_t VertexCount() const { return mData.vertices.size(); }
    size_t SubMeshCount() const { return std::max<size_t>(mData.subMeshes.size(), 1); }
    /// Empty for one that is not there.
    SubMesh GetSubMesh(size_t index) const;
    std::span<const uint32_t> Indices(size_t subMesh) const;
    const Bounds& GetBounds() const { return mBounds; }
    /// For each bone, how far the farthest vertex that it moves lies from it; below zero when it moves none.
    const std::vector<float>& BoneReach() const { return mBoneReach; }
    /// The most that move one vertex; 0 for a mesh without bones.
    int BonesPerVertex() const { return mBonesPerVertex; }
    /// -1 when there is none of that name.
    int BlendShapeIndex(std::string_view name) const;

private:
    bool Accept();

    MeshData mData;
    Bounds mBounds;
    std::vector<float> mBoneReach;
    int mBonesPerVertex = 0;
    uint32_t mRevision = 1;
};

}  // namespace Quillory
