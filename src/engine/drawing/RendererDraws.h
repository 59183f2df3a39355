#pragma once

#include <unordered_map>

#include "engine/drawing/Eye.h"
#include "engine/drawing/PlanWriter.h"
#include "engine/particles/Particle.h"

namespace Quillory {

class SkinnedMeshRenderer;

/// Turns each kind of renderer into draws.
class RendererDraws {
public:
    explicit RendererDraws(PlanWriter& writer) : mWriter(writer) {}

    /// None for what is not drawn from one mesh.
    static const Mesh* MeshOf(const Renderer& renderer);
    /// A slot is a material with its sub-mesh. Materials beyond the last sub-mesh draw that one again.
    static size_t SlotCount(const Renderer& renderer) { return std::max<size_t>(renderer.materials.size(), 1); }
    /// That of its kind where it has none.
    const Material& MaterialOf(const Renderer& renderer, size_t slot) const;

    /// `draw` brings the material, and may bring a tint, a block and bits of the variant.
    void Add(const Renderer& renderer, size_t slot, PlannedDraw draw, const Eye& eye,
             int pass = PlanWriter::kEveryPass);
    /// Ahead of each plan.
    void Begin();

private:
    /// A mesh with its blend shapes applied.
    struct Morph {
        Ref<const Renderer> owner;
        std::shared_ptr<Mesh> mesh;
        std::pair<int32_t, uint32_t> source;
        std::vector<float> weights;
    };

    void Bend(const SkinnedMeshRenderer& renderer, PlannedDraw& draw);
    const Mesh* Morphed(const SkinnedMeshRenderer& renderer);

    PlanWriter& mWriter;
    const Material mLit{"Quillory/Lit"}, mFlat{"Common/Sprites/Default"}, mParticle{"Quillory/Particle"};
    std::unordered_map<int32_t, Morph> mMorphs;
    std::vector<Matrix4x4> mSkin;
    std::vector<DrawnParticle> mParticles;
    /// Whose bones are the last in the plan, and where they begin.
    const Renderer* mBent = nullptr;
    uint32_t mBentRow = 0;
    bool mToldOfBones = false;
};

}  // namespace Quillory
