#include "engine/drawing/RendererDrawCalls.h"

#include "engine/base/Cast.h"
#include "engine/base/Debug.h"
#include "engine/drawing/FacingQuads.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/particles/ParticleSystemRenderer.h"
#include "engine/render/LineRenderer.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/Quality.h"
#include "engine/render/SpriteRenderer.h"

namespace Quillory {

/// Adds a quad that covers the sprite in local space. Returns its triangles.
static SubMesh AddSprite(PlanWriter& writer, const SpriteRenderer& renderer) {
    const uint32_t mark = writer.Mark();
    const Rect rect = renderer.LocalRect();
    writer.AddQuad({{rect.x, rect.y}, {rect.x, rect.YMax()}, {rect.XMax(), rect.YMax()}, {rect.XMax(), rect.y}},
                   renderer.color, renderer.sprite->UvRect());
    return writer.Since(mark);
}

/// Moves the vertices of a mesh by its blend shapes. `weights` are percentages.
static void ApplyBlendShapes(MeshData& data, std::span<const float> weights) {
    for (size_t shape = 0; shape < weights.size(); ++shape) {
        const std::vector<Vector3>& deltas = data.blendShapes[shape].deltaVertices;
        const float part = std::isfinite(weights[shape]) ? weights[shape] / 100 : 0;
        for (size_t i = 0; i < deltas.size(); ++i) data.vertices[i] += deltas[i] * part;
    }
}

const Mesh* RendererDrawCalls::MeshOf(const Renderer& renderer) {
    if (const auto* plain = Cast<const MeshRenderer>(&renderer)) return plain->mesh.Get();
    const auto* skinned = Cast<const SkinnedMeshRenderer>(&renderer);
    return skinned ? skinned->mesh.Get() : nullptr;
}

const Material& RendererDrawCalls::MaterialOf(const Renderer& renderer, size_t slot) const {
    if (const Material* own = renderer.SharedMaterial(slot)) return *own;
    if (const auto* particles = Cast<const ParticleSystemRenderer>(&renderer)) {
        return particles->mode == ParticleRenderMode::Mesh ? mLit : mParticle;
    }
    return MeshOf(renderer) ? mLit : mFlat;
}

void RendererDrawCalls::Begin() {
    mLastSkinned = nullptr;
    std::erase_if(mMorphs, [](const auto& entry) { return !entry.second.owner; });
}

void RendererDrawCalls::Add(const Renderer& renderer, size_t slot, PlannedDraw draw, const Eye& eye, int pass) {
    draw.renderer = &renderer;
    if (!draw.block && !renderer.properties.IsEmpty()) draw.block = &renderer.properties;
    const auto useMesh = [&](const Mesh& mesh) {
        draw.mesh = &mesh;
        // If there are more slots than sub-meshes, the last sub-mesh is drawn several times.
        draw.range = mesh.GetSubMesh(std::min(slot, mesh.SubMeshCount() - 1));
    };

    if (const Mesh* mesh = MeshOf(renderer)) {
        useMesh(*mesh);
        draw.matrix = renderer.GetTransform().LocalToWorldMatrix();
        if (const auto* skinned = Cast<const SkinnedMeshRenderer>(&renderer)) AddBones(*skinned, draw);
    } else if (const auto* ribbon = dynamic_cast<const RibbonRenderer*>(&renderer)) {
        draw.range = AddRibbon(mWriter, *ribbon, eye);
    } else if (const auto* sprite = Cast<const SpriteRenderer>(&renderer); sprite && sprite->sprite) {
        draw.range = AddSprite(mWriter, *sprite);
        draw.matrix = renderer.GetTransform().LocalToWorldMatrix();
        draw.texture = sprite->sprite->GetTexture();
    } else if (const auto* particles = Cast<const ParticleSystemRenderer>(&renderer)) {
        mParticles.clear();
        particles->AppendDrawn(mParticles);
        if (particles->mode != ParticleRenderMode::Mesh) {
            draw.range = AddParticles(mWriter, *particles, mParticles, eye);
        } else if (particles->mesh) {
            // Draw the mesh once for each particle. In local space, the particles turn with the system's object.
            useMesh(*particles->mesh);
            const auto* system = particles->GetComponent<ParticleSystem>();
            const Quaternion space = system && system->Space() ? system->Space()->Rotation() : Quaternion();
            for (const DrawnParticle& particle : mParticles) {
                draw.matrix =
                    Matrix4x4::TRS(particle.position, space * Quaternion::Euler(particle.rotation), particle.size);
                draw.tint = particle.color;
                mWriter.Add(draw, pass);
            }
            return;
        }
    }
    mWriter.Add(draw, pass);
}

/// Adds the matrices of the bones that deform the mesh.
void RendererDrawCalls::AddBones(const SkinnedMeshRenderer& renderer, PlannedDraw& draw) {
    const Mesh& mesh = *renderer.mesh;
    draw.mesh = Morphed(renderer);
    if (mesh.BonesPerVertex() == 0) return;
    const bool hasTooManyBones = mesh.Data().bindPoses.size() > FramePlan::kMaxMatrices;
    if (hasTooManyBones) {
        if (mReportedBones) return;
        mReportedBones = true;
        return Debug::LogError("The mesh {0} has more than {1} bones and is not bent", mesh.Name(),
                               FramePlan::kMaxMatrices);
    }
    // All slots of a renderer use the same bones, so only add their matrices for the first one. `Begin` resets
    // `mLastSkinned` for each new plan.
    const bool isFirstSlot = mLastSkinned != &renderer;
    mLastSkinned = &renderer;
    if (isFirstSlot) {
        std::vector<Vector4>& rows = mWriter.plan.matrixRows;
        rows.resize(FramePlan::AlignedRow(rows.size()));
        mFirstBoneRow = uint32_t(rows.size());
        mSkin.clear();
        renderer.AppendSkinMatrices(mSkin);
        for (const Matrix4x4& bone : mSkin) rows.insert(rows.end(), {bone.Row(0), bone.Row(1), bone.Row(2)});
    }
    const int bones =
        std::clamp(std::min(Quality::Current().bonesPerVertex, renderer.bonesPerVertex), 1, mesh.BonesPerVertex());
    draw.firstMatrixRow = mFirstBoneRow;
    // There are variants for 1, 2 and 4 bones.
    draw.variant |= VariantBits::BonesPerVertex(bones > 2 ? 4 : bones);
}

/// Returns the mesh, deformed by the renderer's blend shapes. They only move the vertices, and don't change the
/// normals.
const Mesh* RendererDrawCalls::Morphed(const SkinnedMeshRenderer& renderer) {
    const Mesh& mesh = *renderer.mesh;
    const std::vector<float>& weights = renderer.blendShapeWeights;
    const size_t count = std::min(weights.size(), mesh.Data().blendShapes.size());
    const bool isUnchanged =
        std::all_of(weights.begin(), weights.begin() + count, [](float weight) { return weight == 0; });
    if (isUnchanged) return &mesh;

    // Each renderer has its own copy of the mesh. Only update it if the mesh or the weights have changed.
    Morph& morph = mMorphs[renderer.InstanceId()];
    const std::pair source(mesh.InstanceId(), mesh.Revision());
    if (morph.source != source || morph.weights != weights) {
        // If the last weights have moved a vertex too far, the copy is empty, and must be replaced.
        const bool isUsable = morph.source == source && morph.mesh->VertexCount() == mesh.VertexCount();
        if (!isUsable) morph = {&renderer, std::make_shared<Mesh>(mesh.Data()), source};
        morph.weights = weights;
        morph.mesh->Edit([&](MeshData& data) {
            data.vertices = mesh.Data().vertices;
            ApplyBlendShapes(data, std::span(weights).first(count));
        });
    }
    // Draw the original mesh instead of an empty copy.
    const bool isValid = morph.mesh->VertexCount() == mesh.VertexCount();
    return isValid ? morph.mesh.get() : &mesh;
}

}  // namespace Quillory
