#pragma once

#include "engine/content/AssetRef.h"
#include "engine/math/Bounds.h"
#include "engine/render/MeshData.h"

namespace Quillory {

class Mesh;

/// One sub-mesh to include in a combined mesh.
struct CombineInstance {
    const Mesh* mesh = nullptr;
    size_t subMesh = 0;
    Matrix4x4 transform;
};

struct CombineSettings {
    /// If false, each instance becomes a sub-mesh.
    bool mergeSubMeshes = true;
    /// If false, each instance includes all vertices of its mesh, in their original order.
    bool usedVerticesOnly = false;
};

/// A mesh shared by renderers and colliders. Its data is always valid.
class Mesh : public SharedAsset {
public:
    static constexpr std::string_view kAssetKind = "mesh";

    /// Whether other code may still read the data. False if it is only needed for rendering.
    bool isReadable = true;

    Mesh() = default;
    explicit Mesh(MeshData data) { SetData(std::move(data)); }
    explicit Mesh(const AssetSource& source);

    /// Returns a built-in mesh, which is centred at the origin: "Builtin/Box" or "Builtin/Sphere" (1 m),
    /// "Builtin/Capsule" or "Builtin/Cylinder" (1 m wide, 2 m high), or "Builtin/Quad" (1 m, visible from -z). Null for
    /// any other path.
    static std::shared_ptr<Mesh> BuiltIn(std::string_view path);
    /// Merges the instances into one mesh. Its list of bones contains the bones of all instances, in order. Ignores
    /// blend shapes, and instances without a mesh.
    static MeshData Combine(std::span<const CombineInstance> instances, const CombineSettings& settings = {});

    const MeshData& Data() const { return mData; }
    /// Replaces the data. If it is invalid, logs an error, leaves the mesh empty and returns false.
    bool SetData(MeshData data) {
        mData = std::move(data);
        return CheckAndMeasure();
    }
    /// Changes the data in place, then checks it in the same way as `SetData`. Usage:
    /// `mesh.Edit([&](MeshData& data) { data.uv[0] = uv; })`.
    template <class Change>
    bool Edit(Change&& change) {
        change(mData);
        return CheckAndMeasure();
    }
    /// Increases with every change to the data.
    uint32_t Revision() const { return mRevision; }

    size_t VertexCount() const { return mData.vertices.size(); }
    size_t SubMeshCount() const { return std::max<size_t>(mData.subMeshes.size(), 1); }
    /// Returns an empty sub-mesh if there is none with this index.
    SubMesh GetSubMesh(size_t index) const;
    std::span<const uint32_t> Indices(size_t subMesh) const;
    const Bounds& GetBounds() const { return mBounds; }
    /// Returns, for each bone, the distance to the farthest vertex it influences; negative if there is none.
    const std::vector<float>& BoneReach() const { return mBoneReach; }
    /// Maximum number of bones that influence a vertex; 0 for a mesh without bones.
    int BonesPerVertex() const { return mBonesPerVertex; }
    /// Returns -1 if there is no blend shape with this name.
    int BlendShapeIndex(std::string_view name) const;

private:
    /// Called after every change of `mData`. If the data is invalid, logs an error, clears it and returns false. Also
    /// updates the other fields, which are calculated from the data.
    bool CheckAndMeasure();

    MeshData mData;
    Bounds mBounds;
    std::vector<float> mBoneReach;
    int mBonesPerVertex = 0;
    uint32_t mRevision = 1;
};

}  // namespace Quillory
