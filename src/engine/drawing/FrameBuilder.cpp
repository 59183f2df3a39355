#include "engine/drawing/FrameBuilder.h"

#include "engine/application/Screen.h"
#include "engine/drawing/CommandDrawCalls.h"
#include "engine/drawing/FacingQuads.h"
#include "engine/drawing/SceneLights.h"
#include "engine/gui/Gui.h"
#include "engine/render/Camera.h"
#include "engine/render/DebugDraw.h"
#include "engine/render/Quality.h"
#include "engine/render/RenderSettings.h"
#include "engine/render/materials/ShaderGlobals.h"
#include "engine/scene/Layers.h"
#include "engine/shading/ParsedShader.h"
#include "engine/text/GlyphAtlas.h"
#include "engine/ui/DrawItem.h"

namespace Quillory {

namespace {

bool ClearsColor(const Camera& camera) {
    return camera.renderType == CameraRenderType::Base &&
           (camera.clear == CameraClear::Skybox || camera.clear == CameraClear::SolidColor);
}

/// Returns whether the feature draws outlines. Ignores features that only draw masks for outlines: we draw an outline
/// as a slightly larger copy of the object, which needs no mask.
bool DrawsOutlines(const RenderFeature& feature) {
    return feature.active && feature.name.starts_with("Outline") && !feature.name.ends_with("Mask");
}

}  // namespace

RenderTexture& FrameBuilder::ScreenTarget() {
    return mScreen.Resized(Screen::Width(), Screen::Height());
}

void FrameBuilder::Begin() {
    mWriter.plan.Clear();
    mWriter.replacement = nullptr;
    mRenderers.Begin();
    GlyphAtlas::Get().Paint();
}

const FramePlan& FrameBuilder::Frame() {
    Begin();
    RenderTexture& screen = ScreenTarget();
    const auto cameras = Camera::RenderOrder();
    const auto covers = [](const Ref<Camera>& camera) { return camera && !camera->target && ClearsColor(*camera); };
    if (std::ranges::none_of(cameras, covers)) {
        mWriter.Begin("Clear", {&screen}).clearColor = Color::Black();
        mWriter.Pass().clearDepth = true;
    }
    // Draw cameras that render to a texture first, so that the screen shows the textures of the current frame.
    for (const bool toScreen : {false, true}) {
        RenderTexture* target = &screen;
        for (const Ref<Camera>& camera : cameras) {
            if (!camera) continue;
            if (camera->renderType == CameraRenderType::Base) target = camera->target ? camera->target.get() : &screen;
            if ((target == &screen) == toScreen) AddCamera(*camera, *target);
        }
    }
    AddOverlays(screen);
    MergeDepthClears();
    return mWriter.plan;
}

void FrameBuilder::MergeDepthClears() {
    std::vector<PlannedPass>& passes = mWriter.plan.passes;
    for (size_t i = passes.size(); i-- > 0;) {
        const PlannedPass& pass = passes[i];
        if (!pass.clearDepth || pass.clearColor || pass.depthFrom || pass.drawCount) continue;
        const auto next = std::find_if(passes.begin() + i + 1, passes.end(), [&](const PlannedPass& later) {
            const bool idle = !later.drawCount && !later.clearDepth && !later.clearColor;
            return later.depthFrom == pass.target.color || (!idle && later.target == pass.target);
        });
        if (next == passes.end() || next->target != pass.target) continue;
        next->clearDepth = true;
        passes.erase(passes.begin() + i);
    }
}

const FramePlan& FrameBuilder::CameraImage(const Camera& camera) {
    Begin();
    AddCamera(camera, camera.target ? *camera.target : ScreenTarget());
    return mWriter.plan;
}

const FramePlan& FrameBuilder::Commands(const CommandList& list) {
    Begin();
    mWriter.Begin("Commands", {&ScreenTarget()});
    AddCommands(mWriter, mRenderers, list, {});
    return mWriter.plan;
}

const FramePlan& FrameBuilder::WarmUp(const Material& material) {
    Begin();
    const Mesh* quad = Mesh::BuiltIn("Builtin/Quad").get();
    const int shadowPass = mWriter.ShaderOf(material).Parsed()->PassNamed(ShaderPass::kShadow);
    RenderTexture& shadows = mWarmUpShadows.Resized(4, 4);
    mWriter.plan.boneRows = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}};
    for (const uint32_t variant :
         {0u, VariantBits::kTextured, 1u << VariantBits::kBonesShift, VariantBits::kInstanced}) {
        // Skip the variants for bones and instancing if the material casts no shadows, because such a material rarely
        // needs them.
        if (variant & VariantBits::kBones && shadowPass < 0) break;
        const PlannedDraw draw{.mesh = quad,
                               .range = quad->GetSubMesh(0),
                               .variant = VariantBits::kShadows | variant,
                               .material = &material};
        mWriter.Begin("Warm-up", {&mWarmUpTarget.Resized(4, 4)}).shadowMap = &shadows;
        mWriter.Add(draw);
        if (shadowPass < 0) continue;
        mWriter.Begin("Warm-up", {nullptr, &shadows});
        mWriter.Add(draw, shadowPass);
    }
    return mWriter.plan;
}

void FrameBuilder::AddCamera(const Camera& camera, RenderTexture& target) {
    const Eye eye{camera.GetTransform().Position(), camera.GetTransform().Rotation(), camera.orthographic};
    mQueue.Gather(camera, eye);
    // If the camera also draws a UI, the whole image is drawn at full resolution, without the final smoothing and
    // bloom.
    const bool finishes =
        &target == &ScreenTarget() && ClearsColor(camera) && !camera.Visible().empty() && !mQueue.HasScreenCanvas();
    if (finishes || camera.colorBuffer) {
        const Resolution size = Screen::SceneResolution();
        RenderTexture& scene = camera.colorBuffer ? *camera.colorBuffer : mScene.Resized(size.width, size.height);
        AddScene(camera, eye, scene);
        PlannedPass last = mWriter.Pass();
        mWriter.Pass().discardsDepth = !camera.depthBuffer;
        if (finishes) AddPostProcessing(camera, scene, target);
        else mWriter.Blit("Copy", &scene, target);
        last.target = {&target};
        mWriter.Resume(last, "After").clearDepth = true;
    } else {
        AddScene(camera, eye, target);
    }
    AddLists(camera, CameraEvent::AfterEverything, eye);
}

void FrameBuilder::AddScene(const Camera& camera, const Eye& eye, RenderTexture& target) {
    const bool base = camera.renderType == CameraRenderType::Base, replaced = camera.replacementShader != nullptr;
    const float scale = float(target.Height()) / float(camera.PixelHeight());
    PassValues values = ValuesOf(camera);
    RenderTexture* shadowMap = base && !replaced ? mShadows.Add(camera, values) : nullptr;

    PlannedPass& pass = mWriter.Begin(base ? "Scene" : "Overlay",
                                      {&target, camera.colorBuffer ? camera.depthBuffer.get() : nullptr}, values);
    pass.shadowMap = shadowMap;
    pass.clearDepth = camera.clear != CameraClear::Nothing;
    if (ClearsColor(camera)) pass.clearColor = camera.backgroundColor;

    const auto add = [&](std::span<const DrawQueue::Entry> entries) {
        mWriter.replacement = camera.replacementShader.get();
        mWriter.replacementTag = camera.replacementTag;
        AddEntries(entries, eye, scale);
        mWriter.replacement = nullptr;
    };
    AddLists(camera, CameraEvent::BeforeOpaque, eye);
    add(mQueue.Opaque());
    if (!replaced) AddOutlines(eye);
    if (Quality::Current().depthTexture && &camera == Camera::Main() && !camera.target) AddDepthCopy();
    AddLists(camera, CameraEvent::AfterOpaque, eye);
    if (base && !replaced && camera.clear == CameraClear::Skybox) {
        const Material* sky = RenderSettings::Current().skybox.Get();
        mWriter.Fill(sky ? *sky : mSky, PlanWriter::kEveryPass, nullptr);
    }
    add(mQueue.Transparent());
    AddLists(camera, CameraEvent::AfterTransparent, eye);
    if (&camera == Camera::Main()) {
        const float pixel = camera.HeightAt(1) / float(target.Height());
        mWriter.Add({.range = AddDebugLines(mWriter, DebugDraw::Lines(), eye, pixel), .material = &mLines});
    }
}

void FrameBuilder::AddEntries(std::span<const DrawQueue::Entry> entries, const Eye& eye, float scale) {
    const size_t first = mWriter.plan.draws.size();
    for (const DrawQueue::Entry& entry : entries) {
        if (entry.canvas) {
            mCanvases.Add(entry.items, entry.canvas, scale);
            continue;
        }
        mCanvases.Flush();
        PlannedDraw draw{.material = entry.material};
        if (mWriter.Pass().shadowMap && entry.renderer->receiveShadows) draw.variant |= VariantBits::kShadows;
        if (LampsReach(mWriter.Pass().values, *entry.bounds)) draw.variant |= VariantBits::kLamps;
        mRenderers.Add(*entry.renderer, entry.slot, draw, eye);
    }
    mCanvases.Flush();
    mCombiner.Combine(mWriter.plan, first);
}

void FrameBuilder::AddOutlines(const Eye& eye) {
    const RenderPipelineAsset* pipeline = Quality::Current().Pipeline();
    if (!pipeline || !pipeline->renderer) return;
    for (const RenderFeature& feature : pipeline->renderer->features) {
        if (!DrawsOutlines(feature)) continue;
        const size_t first = mWriter.plan.draws.size();
        for (const std::string& name : feature.layers) {
            const int layer = Layers::NameToLayer(name);
            for (const DrawQueue::Entry& entry : mQueue.Opaque()) {
                if (entry.renderer->Object().Layer() != layer) continue;
                mRenderers.Add(*entry.renderer, entry.slot, {.material = &mOutline, .tint = feature.color}, eye);
            }
        }
        mCombiner.Combine(mWriter.plan, first);
    }
}

void FrameBuilder::AddDepthCopy() {
    static const PropertyId kDepth("_CameraDepthTexture");
    const PlannedPass scene = mWriter.Pass();
    RenderTexture& copy = mDepthCopy.Resized(scene.target.color->Width(), scene.target.color->Height());
    ShaderGlobals::Values().SetTexture(kDepth, &copy);
    mWriter.Begin("Depth", {nullptr, &copy}).depthFrom = scene.target.depth ? scene.target.depth : scene.target.color;
    mWriter.Resume(scene, scene.name);
}

void FrameBuilder::AddLists(const Camera& camera, CameraEvent event, const Eye& eye) {
    for (const Camera::TimedList& timed : camera.CommandLists()) {
        if (timed.event == event && timed.list) AddCommands(mWriter, mRenderers, *timed.list, eye);
    }
}

void FrameBuilder::AddPostProcessing(const Camera& camera, RenderTexture& scene, RenderTexture& screen) {
    mWriter.Blit("Smooth", &scene, screen);
    mWriter.Pass().coversAll = true;
    const Bloom* bloom = camera.postProcessing ? camera.GetComponent<Bloom>() : nullptr;
    if (!bloom || !bloom->Enabled()) return;
    RenderTexture* glow = &mBright.Resized(scene.Width() / 4, scene.Height() / 4);
    RenderTexture* spare = &mBlurred.Resized(glow->Width(), glow->Height());
    mWriter.Blit("Bright", &scene, *glow, Color::White() * bloom->threshold);
    for (int blurs = 1 + (8 - std::clamp(bloom->skipIterations, 0, 8)) / 2; blurs > 0; --blurs) {
        mWriter.Blit("Blur", glow, *spare);
        std::swap(glow, spare);
    }
    mWriter.Blit("Glow", glow, screen, Color::White() * bloom->intensity);
}

void FrameBuilder::AddOverlays(RenderTexture& screen) {
    constexpr float kDeep = 1e6f;
    PassValues values;
    values.projection = Matrix4x4::Ortho(0, float(screen.Width()), 0, float(screen.Height()), -kDeep, kDeep);
    values.viewProjection = values.projection;
    mQueue.GatherOverlays();
    const DrawItem gui{.mesh = Gui::GetMesh(), .material = &mGui};
    if (mQueue.Transparent().empty() && !gui.mesh) return;

    PlannedPass& pass = mWriter.Begin("Canvases", {&screen}, values);
    pass.testsDepth = false;
    pass.clearDepth = true;
    AddEntries(mQueue.Transparent(), {}, 1);
    if (!gui.mesh) return;
    mCanvases.Add({&gui, 1}, nullptr, 1);
    mCanvases.Flush();
}

}  // namespace Quillory
