#include "engine/drawing/ShadowMap.h"

#include "engine/base/Cast.h"
#include "engine/math/Frustum.h"
#include "engine/render/Camera.h"
#include "engine/render/Light.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/Quality.h"
#include "engine/shading/ParsedShader.h"

namespace Quillory {

namespace {

/// Objects whose corners are more than this many metres from their centre are treated as scenery, because such large
/// objects rarely move. If one does move, its shadow is still drawn correctly.
constexpr float kSceneryExtent = 2;
/// The shadow map only moves in steps of a sixteenth of its width. Each step is a whole number of texels, so that the
/// edges of shadows don't flicker.
constexpr float kMapSteps = 16;

template <class T>
void HashCombine(size_t& sum, const T& value) {
    sum = sum * 31 + std::hash<std::string_view>()({reinterpret_cast<const char*>(&value), sizeof value});
}

int ShadowMapSize() {
    const RenderPipelineAsset* pipeline = Quality::Current().Pipeline();
    return std::clamp(pipeline ? pipeline->shadowMapSize : RenderPipelineAsset().shadowMapSize, 128, 4096) / 16 * 16;
}

}  // namespace

RenderTexture* ShadowMap::Add(const Camera& camera, PassValues& values) {
    const Light* sun = Light::Sun();
    const float width = std::min(Quality::Current().shadowDistance, camera.farPlane);
    if (!sun || !sun->shadows || !(width > 0) || camera.Visible().empty()) return nullptr;

    const float radius = width / 2, reach = width + 40, step = width / kMapSteps;
    const Transform& eye = camera.GetTransform();
    PassValues light;
    light.view = Matrix4x4::TRS({}, sun->GetTransform().Rotation(), {1, 1, -1}).Transposed();
    const Vector3 centre = light.view.MultiplyVector(eye.Position() + eye.Forward() * (radius * 0.75f));
    for (int axis = 0; axis < 3; ++axis) light.view(axis, 3) = -std::round(centre[axis] / step) * step;
    light.projection = Matrix4x4::Ortho(-radius, radius, -radius, radius, -reach, reach);
    light.viewProjection = light.projection * light.view;

    const size_t scenery = Gather(camera, light.viewProjection);
    if (mCasters.empty()) return nullptr;
    const int size = ShadowMapSize();
    RenderTexture &map = mMap.Resized(size, size), &kept = mScenery.Resized(size, size);
    const std::pair holds(kept.InstanceId(), scenery);
    if (std::exchange(mKept, holds) != holds) {
        mWriter.Begin("Scenery shadows", {nullptr, &kept}, light).clearDepth = true;
        AddCasters(true);
    }
    mWriter.Begin("Shadows", {nullptr, &map}, light).depthFrom = &kept;
    AddCasters(false);

    const Vector3 half = Vector3::One() / 2;
    values.worldToShadow = Matrix4x4::TRS(half, {}, half) * light.viewProjection;
    values.shadow = {Clamp01(sun->shadowStrength), width / float(size), 1 / float(size), 0.5f / reach};
    return &map;
}

size_t ShadowMap::Gather(const Camera& camera, const Matrix4x4& worldToMap) {
    const Frustum covered(worldToMap);
    size_t sum = 0;
    HashCombine(sum, worldToMap);
    mCasters.clear();
    for (const auto& [kept, bounds] : camera.ShadowCasters()) {
        const Renderer* renderer = kept.Get();
        const Mesh* mesh = renderer ? RendererDrawCalls::MeshOf(*renderer) : nullptr;
        if (!mesh || !covered.Intersects(bounds)) continue;
        const bool large = bounds.extents.Length() > kSceneryExtent && Cast<const MeshRenderer>(renderer);
        for (size_t slot = 0; slot < std::min(RendererDrawCalls::SlotCount(*renderer), mesh->SubMeshCount()); ++slot) {
            const Material& material = mRenderers.MaterialOf(*renderer, slot);
            const int pass = mWriter.ShaderOf(material).Parsed()->PassNamed(ShaderPass::kShadow);
            if (pass < 0 || mWriter.QueueOf(material) > Material::kLastOpaqueQueue) continue;
            // Materials with alpha cut-outs have a higher queue number, and don't count as scenery. Scenery shadows are
            // only redrawn if `sum` changes, and a change of the cut-out wouldn't affect `sum`.
            const bool scenery = large && mWriter.QueueOf(material) <= Material::kOpaqueQueue;
            mCasters.push_back({renderer, slot, &material, pass, scenery});
            if (!scenery) continue;
            HashCombine(sum, renderer->GetTransform().LocalToWorldMatrix());
            HashCombine(sum, std::array<int64_t, 5>{mesh->InstanceId(), mesh->Revision(), int64_t(slot),
                                                    material.InstanceId(), int(renderer->shadowCastingMode)});
        }
    }
    return sum;
}

void ShadowMap::AddCasters(bool scenery) {
    const size_t first = mWriter.plan.draws.size();
    for (const Caster& caster : mCasters) {
        if (caster.scenery != scenery) continue;
        const bool twoSided = caster.renderer->shadowCastingMode == ShadowCastingMode::TwoSided;
        mRenderers.Add(*caster.renderer, caster.slot, {.material = caster.material, .twoSided = twoSided}, {},
                       caster.pass);
    }
    mCombiner.Combine(mWriter.plan, first);
}

}  // namespace Quillory
