#pragma once

#include "engine/render/Mesh.h"
#include "engine/render/Renderer.h"

namespace Quillory {

/// Draws a mesh at the position of its object.
class MeshRenderer final : public Renderer {
public:
    AssetRef<Mesh> mesh;

    FIELDS_AND_BASE(MeshRenderer, Renderer, mesh)

    /// Returns the bounds of the mesh in world space.
    Bounds WorldBounds() const override;

private:
    /// Identifies the mesh and the transform for which `mBounds` was calculated. The bounds are cached because most
    /// objects never move.
    struct CacheKey {
        int32_t mesh = 0;
        uint32_t meshRevision = 0, transformRevision = 0;

        bool operator==(const CacheKey&) const = default;
    };

    mutable CacheKey mCacheKey;
    mutable Bounds mBounds;
};

/// Draws a mesh that is deformed by bones. If a bone is missing, its vertices follow the object's own transform.
class SkinnedMeshRenderer final : public Renderer {
public:
    AssetRef<Mesh> mesh;
    /// One bone for each bind pose of the mesh.
    std::vector<Ref<Transform>> bones;
    Ref<Transform> rootBone;
    /// Weights from 0 to 100, in the order of the mesh's blend shapes.
    std::vector<float> blendShapeWeights;
    /// Maximum number of bones that influence a vertex: 1, 2 or 4. The quality settings can reduce it further.
    int32_t bonesPerVertex = 4;

    FIELDS_AND_BASE(SkinnedMeshRenderer, Renderer, mesh, bones, rootBone, blendShapeWeights)

    /// Sets a weight from 0 to 100. Does nothing if the mesh doesn't have this blend shape.
    void SetBlendShapeWeight(int index, float weight);
    /// Appends the skinning matrices: for each bone, the matrix from mesh space to world space.
    void AppendSkinMatrices(std::vector<Matrix4x4>& matrices) const;
    /// Encloses the deformed mesh, even if its bones are far away from the object.
    Bounds WorldBounds() const override;
};

}  // namespace Quillory
