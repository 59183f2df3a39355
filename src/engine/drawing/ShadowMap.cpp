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
/// Measured along the sunlight, the map includes objects whose distance from its centre is at most its width plus this
/// many metres.
constexpr float kExtraDepth = 40;
/// Distance from the camera to the map's centre, as a fraction of half the map's width. Most of the map is in front of
/// the camera, and a small part behind it.
constexpr float kCentreAhead = 0.75f;

template <class T>
void HashCombine(size_t& hash, const T& value) {
    hash = hash * 31 + std::hash<std::string_view>()({reinterpret_cast<const char*>(&value), sizeof value});
}

int ShadowMapSize() {
    const RenderPipelineAsset* pipeline = Quality::Current().Pipeline();
    return std::clamp(pipeline ? pipeline->shadowMapSize : RenderPipelineAsset().shadowMapSize, 128, 4096) / 16 * 16;
}

/// Returns the values for drawing into the map, which covers a square of the given width in front of the camera.
PassValues ViewFromSun(const Light& sun, const Transform& eye, float width, float halfDepth) {
    // Look at the scene from the direction of the sun. The transposed matrix of a rotation is its inverse. The z axis
    // is mirrored, because projections look along -z.
    PassValues light;
    light.view = Matrix4x4::TRS({}, sun.GetTransform().Rotation(), {1, 1, -1}).Transposed();

    // Move the map to the area in front of the camera, but only in large steps (see `kMapSteps`).
    const float radius = width / 2, step = width / kMapSteps;
    const Vector3 centre = light.view.MultiplyVector(eye.Position() + eye.Forward() * (radius * kCentreAhead));
    for (int axis = 0; axis < 3; ++axis) light.view(axis, 3) = -std::round(centre[axis] / step) * step;

    light.projection = Matrix4x4::Ortho(-radius, radius, -radius, radius, -halfDepth, halfDepth);
    light.viewProjection = light.projection * light.view;
    return light;
}

}  // namespace

RenderTexture* ShadowMap::Add(const Camera& camera, PassValues& values) {
    const Light* sun = Light::Sun();
    // The map covers a square of this width, in metres.
    const float width = std::min(Quality::Current().shadowDistance, camera.farPlane);
    const bool hasArea = width > 0;
    if (!sun || !sun->shadows || !hasArea || camera.Visible().empty()) return nullptr;

    const float halfDepth = width + kExtraDepth;
    const PassValues light = ViewFromSun(*sun, camera.GetTransform(), width, halfDepth);
    CollectCasters(camera, light.viewProjection);
    if (mCasters.empty()) return nullptr;

    // Start with a copy of the scenery's shadows, and add those of all other objects.
    const int size = ShadowMapSize();
    RenderTexture& map = mMap.Resized(size, size);
    RenderTexture& sceneryMap = UpdateSceneryMap(size, light);
    mWriter.Begin("Shadows", {.depth = &map}, light).depthFrom = &sceneryMap;
    DrawCasters(/*scenery=*/false);

    // Projected coordinates range from -1 to 1, texture coordinates from 0 to 1.
    const Vector3 half = Vector3::One() / 2;
    values.worldToShadow = Matrix4x4::TRS(half, {}, half) * light.viewProjection;
    const float texelInMetres = width / float(size), texelInMap = 1 / float(size), depthOfOneMetre = 0.5f / halfDepth;
    values.shadow = {Clamp01(sun->shadowStrength), texelInMetres, texelInMap, depthOfOneMetre};
    return &map;
}

RenderTexture& ShadowMap::UpdateSceneryMap(int size, const PassValues& light) {
    RenderTexture& map = mSceneryMap.Resized(size, size);
    const std::pair neededScenery(map.InstanceId(), HashOfScenery(light.viewProjection));
    if (mDrawnScenery == neededScenery) return map;
    mDrawnScenery = neededScenery;
    mWriter.Begin("Scenery shadows", {.depth = &map}, light).clearDepth = true;
    DrawCasters(/*scenery=*/true);
    return map;
}

void ShadowMap::CollectCasters(const Camera& camera, const Matrix4x4& worldToMap) {
    const Frustum covered(worldToMap);
    mCasters.clear();
    for (const auto& [reference, bounds] : camera.ShadowCasters()) {
        // Particles and other renderers that aren't drawn from a single mesh cast no shadows.
        const Renderer* renderer = reference.Get();
        const Mesh* mesh = renderer ? RendererDrawCalls::MeshOf(*renderer) : nullptr;
        if (!mesh || !covered.Intersects(bounds)) continue;

        // Large objects without bones rarely move. `UpdateSceneryMap` keeps their shadows from frame to frame.
        const bool isLarge = bounds.extents.Length() > kSceneryExtent && Cast<const MeshRenderer>(renderer);
        const size_t slots = std::min(RendererDrawCalls::SlotCount(*renderer), mesh->SubMeshCount());
        for (size_t slot = 0; slot < slots; ++slot) {
            const Material& material = mRenderers.MaterialOf(*renderer, slot);
            const int pass = mWriter.ShaderOf(material).Parsed()->PassNamed(ShaderPass::kShadow);
            const bool isTransparent = mWriter.QueueOf(material) > Material::kLastOpaqueQueue;
            if (pass < 0 || isTransparent) continue;

            // The queues after `kOpaqueQueue` are for opaque materials with alpha cut-outs. They don't count as
            // scenery, so their shadows are redrawn in each frame: `HashOfScenery` wouldn't notice a change of the
            // cut-out.
            const bool isScenery = isLarge && mWriter.QueueOf(material) <= Material::kOpaqueQueue;
            mCasters.push_back({renderer, mesh, slot, &material, pass, isScenery});
        }
    }
}

size_t ShadowMap::HashOfScenery(const Matrix4x4& worldToMap) const {
    size_t hash = 0;
    HashCombine(hash, worldToMap);
    for (const Caster& caster : mCasters) {
        if (!caster.isScenery) continue;
        HashCombine(hash, caster.renderer->GetTransform().LocalToWorldMatrix());
        HashCombine(hash,
                    std::array<int64_t, 5>{caster.mesh->InstanceId(), caster.mesh->Revision(), int64_t(caster.slot),
                                           caster.material->InstanceId(), int(caster.renderer->shadowCastingMode)});
    }
    return hash;
}

void ShadowMap::DrawCasters(bool scenery) {
    const size_t firstDraw = mWriter.plan.draws.size();
    // The viewpoint only matters for shapes that always face the camera, which cast no shadows.
    const Eye anyEye;
    for (const Caster& caster : mCasters) {
        if (caster.isScenery != scenery) continue;
        const bool twoSided = caster.renderer->shadowCastingMode == ShadowCastingMode::TwoSided;
        mRenderers.Add(*caster.renderer, caster.slot, {.material = caster.material, .twoSided = twoSided}, anyEye,
                       caster.pass);
    }
    mCombiner.Combine(mWriter.plan, firstDraw);
}

}  // namespace Quillory
