#pragma once

#include <unordered_map>

#include "engine/drawing/Eye.h"
#include "engine/drawing/PlanWriter.h"
#include "engine/particles/Particle.h"

namespace Quillory {

class SkinnedMeshRenderer;

/// Converts renderers of all types to draw calls.
class RendererDrawCalls {
public:
    explicit RendererDrawCalls(PlanWriter& writer) : mWriter(writer) {}

    /// Returns null if the renderer isn't drawn from a single mesh.
    static const Mesh* MeshOf(const Renderer& renderer);
    /// Returns the number of slots. Each slot is a material with its sub-mesh. If there are more materials than
    /// sub-meshes, the last sub-mesh is drawn again with each extra material.
    static size_t SlotCount(const Renderer& renderer) { return std::max<size_t>(renderer.materials.size(), 1); }
    /// Returns the slot's material. If the slot has none, returns the default material for this type of renderer.
    const Material& MaterialOf(const Renderer& renderer, size_t slot) const;

    /// Adds the slot's draw calls to the current pass of the `PlanWriter`. `draw` must contain the material. It may
    /// also contain a tint, a property block and variant bits.
    void Add(const Renderer& renderer, size_t slot, PlannedDraw draw, const Eye& eye,
             int pass = PlanWriter::kEveryPass);
    /// Called before each new `FramePlan`. Releases the meshes of destroyed renderers.
    void Begin();

private:
    /// A mesh with its blend shapes applied.
    struct Morph {
        Ref<const Renderer> owner;
        std::shared_ptr<Mesh> mesh;
        std::pair<int32_t, uint32_t> source;
        std::vector<float> weights;
    };

    void AddBones(const SkinnedMeshRenderer& renderer, PlannedDraw& draw);
    const Mesh* Morphed(const SkinnedMeshRenderer& renderer);

    PlanWriter& mWriter;
    const Material mLit{"Quillory/Lit"}, mFlat{"Common/Sprites/Default"}, mParticle{"Quillory/Particle"};
    std::unordered_map<int32_t, Morph> mMorphs;
    std::vector<Matrix4x4> mSkin;
    std::vector<DrawnParticle> mParticles;
    /// The renderer whose bones were last added to the `FramePlan`, and the index of its first row in
    /// `FramePlan::matrixRows`.
    const Renderer* mLastSkinned = nullptr;
    uint32_t mFirstBoneRow = 0;
    bool mReportedBones = false;
};

}  // namespace Quillory
