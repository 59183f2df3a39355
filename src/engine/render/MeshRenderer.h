#pragma once

#include "engine/render/Mesh.h"
#include "engine/render/Renderer.h"

namespace Quillory {

/// Shows a mesh at the place of its object.
class MeshRenderer final : public Renderer {
public:
    AssetRef<Mesh> mesh;

    FIELDS_AND_BASE(MeshRenderer, Renderer, mesh)

    Bounds WorldBounds() const override;

private:
    /// Of the mesh and of the place for which the bounds were worked out; most things stand still.
    struct Known {
        int32_t mesh = 0;
        uint32_t meshRevision = 0, placeRevision = 0;

        bool operator==(const Known&) const = default;
    };

    mutable Known mKnown;
    mutable Bounds mBounds;
};

/// Shows a mesh that bones bend. A bone that is missing holds its vertices as the object's own transform would.
class SkinnedMeshRenderer final : public Renderer {
public:
    AssetRef<Mesh> mesh;
    /// One for each bind pose of the mesh.
    std::vector<Ref<Transform>> bones;
    Ref<Transform> rootBone;
    /// 0 to 100, by the index of the blend shape.
    std::vector<float> blendShapeWeights;
    /// 1, 2 or 4: at most so many move a vertex, whatever the quality allows.
    int32_t bonesPerVertex = 4;

    FIELDS_AND_BASE(SkinnedMeshRenderer, Renderer, mesh, bones, rootBone, blendShapeWeights)

    /// Nothing for a shape that the mesh lacks.
    void SetBlendShapeWeight(int index, float weight);
    /// Appends, for each bind pose, the matrix from the mesh's space into the world.
    void AppendSkinMatrices(std::vector<Matrix4x4>& matrices) const;
    /// Follows the bones, however far they leave the object.
    Bounds WorldBounds() const override;
};

}  // namespace Quillory
