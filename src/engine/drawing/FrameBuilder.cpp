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
    const auto clearsScreen = [](const Ref<Camera>& camera) {
        return camera && !camera->target && ClearsColor(*camera);
    };
    if (std::ranges::none_of(cameras, clearsScreen)) {
        mWriter.Begin("Clear", {&screen}).clearColor = Color::Black();
        mWriter.CurrentPass().clearDepth = true;
    }

    // Draw cameras that render to a texture first, so that the screen shows the textures of the current frame.
    for (const bool drawsScreen : {false, true}) {
        RenderTexture* target = &screen;
        for (const Ref<Camera>& camera : cameras) {
            if (!camera) continue;
            // The overlay cameras that follow a base camera draw into the same target.
            if (camera->renderType == CameraRenderType::Base) target = camera->target ? camera->target.get() : &screen;
            const bool isScreen = target == &screen;
            if (isScreen == drawsScreen) AddCamera(*camera, *target);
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
        const bool onlyClearsDepth = pass.clearDepth && !pass.clearColor && !pass.depthFrom && !pass.drawCount;
        if (!onlyClearsDepth) continue;

        // Find the next pass that uses the cleared depth. This assumes that no pass before it reads the depth buffer as
        // a texture.
        const auto next = std::find_if(passes.begin() + i + 1, passes.end(), [&](const PlannedPass& later) {
            const bool copiesDepth = later.depthFrom == pass.target.DepthTexture();
            const bool changesTarget = later.drawCount || later.clearDepth || later.clearColor;
            return copiesDepth || (changesTarget && later.target == pass.target);
        });

        // If that pass copies the depth to another target, it can't clear it first.
        const bool canClearInstead = next != passes.end() && next->target == pass.target;
        if (!canClearInstead) continue;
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
    mWarmUp.Add(material);
    return mWriter.plan;
}

void FrameBuilder::AddCamera(const Camera& camera, RenderTexture& target) {
    const Eye eye{camera.GetTransform().Position(), camera.GetTransform().Rotation(), camera.orthographic};
    mQueue.Gather(camera, eye);

    // The scene on the screen has its own resolution and post-processing. If the camera also draws a UI, which has to
    // stay sharp, the whole image is drawn at full resolution instead, without post-processing.
    const bool hasPostProcessing =
        &target == &ScreenTarget() && ClearsColor(camera) && !camera.Visible().empty() && !mQueue.HasScreenCanvas();
    if (hasPostProcessing || camera.colorBuffer) {
        // Draw the scene into another texture first, and copy the result to the target. If other code needs the colours
        // or the depth of the scene, it has provided this texture.
        const Resolution size = Screen::SceneResolution();
        RenderTexture& scene = camera.colorBuffer ? *camera.colorBuffer : mScene.Resized(size.width, size.height);
        AddScene(camera, eye, scene);
        mWriter.CurrentPass().discardsDepth = !camera.depthBuffer;
        PlannedPass scenePass = mWriter.CurrentPass();
        if (hasPostProcessing) AddPostProcessing(camera, scene, target);
        else mWriter.Blit("Copy", &scene, target);

        // The remaining command lists draw into the target, but with the matrices, lights and shadows of the scene. The
        // depth of the scene wasn't copied, so clear that of the target.
        scenePass.target = {&target};
        mWriter.Resume(scenePass, "After").clearDepth = true;
    } else {
        AddScene(camera, eye, target);
    }
    AddLists(camera, CameraEvent::AfterEverything, eye);
}

void FrameBuilder::BeginScene(const Camera& camera, RenderTexture& target) {
    const bool isBase = camera.renderType == CameraRenderType::Base;
    PassValues values = ValuesOf(camera);
    const bool hasShadows = isBase && !camera.replacementShader;
    // This also adds the values that shaders need for reading the shadow map.
    RenderTexture* shadowMap = hasShadows ? mShadows.Add(camera, values) : nullptr;

    // The depth buffer is only for a scene that is drawn into the colour buffer.
    RenderTexture* depth = camera.colorBuffer ? camera.depthBuffer.get() : nullptr;
    PlannedPass& pass = mWriter.Begin(isBase ? "Scene" : "Overlay", {.color = &target, .depth = depth}, values);
    pass.shadowMap = shadowMap;
    pass.clearDepth = camera.clear != CameraClear::Nothing;
    if (ClearsColor(camera)) pass.clearColor = camera.backgroundColor;
}

void FrameBuilder::AddScene(const Camera& camera, const Eye& eye, RenderTexture& target) {
    const bool isMainCamera = &camera == Camera::Main();
    const bool isShaderReplaced = camera.replacementShader != nullptr;
    // Converts screen pixels to pixels of the target.
    const float scale = float(target.Height()) / float(camera.PixelHeight());
    // If the camera has a replacement shader, all objects are drawn with it instead of their own.
    const auto addEntries = [&](std::span<const DrawQueue::Entry> entries) {
        mWriter.replacement = camera.replacementShader.get();
        mWriter.replacementTag = camera.replacementTag;
        AddEntries(entries, eye, scale);
        mWriter.replacement = nullptr;
    };
    BeginScene(camera, target);

    AddLists(camera, CameraEvent::BeforeOpaque, eye);
    addEntries(mQueue.Opaque());
    if (!isShaderReplaced) AddOutlines(eye);
    // There is only one depth texture. It contains the depth of the scene on the screen.
    const bool isMainScene = isMainCamera && !camera.target;
    if (Quality::Current().depthTexture && isMainScene) AddDepthCopy();
    AddLists(camera, CameraEvent::AfterOpaque, eye);

    // Draw the sky after the opaque objects, so that it is only drawn where it is visible.
    const bool hasSky =
        camera.renderType == CameraRenderType::Base && camera.clear == CameraClear::Skybox && !isShaderReplaced;
    if (hasSky) {
        const Material* sky = RenderSettings::Current().skybox.Get();
        mWriter.Fill(sky ? *sky : mSky, PlanWriter::kEveryPass, /*source=*/nullptr);
    }

    addEntries(mQueue.Transparent());
    AddLists(camera, CameraEvent::AfterTransparent, eye);

    if (isMainCamera) {
        // Width of a pixel in metres, at a distance of one metre.
        const float pixel = camera.HeightAt(1) / float(target.Height());
        mWriter.Add({.range = AddDebugLines(mWriter, DebugDraw::Lines(), eye, pixel), .material = &mLines});
    }
}

void FrameBuilder::AddEntries(std::span<const DrawQueue::Entry> entries, const Eye& eye, float scale) {
    const size_t firstDraw = mWriter.plan.draws.size();
    for (const DrawQueue::Entry& entry : entries) {
        if (entry.canvas) {
            mCanvases.Add(entry.items, entry.canvas, scale);
            continue;
        }
        // Draw the canvases before this renderer first.
        mCanvases.Flush();
        PlannedDraw draw{.material = entry.material};
        if (mWriter.CurrentPass().shadowMap && entry.renderer->receiveShadows) draw.variant |= VariantBits::kShadows;
        if (LampsReach(mWriter.CurrentPass().values, *entry.bounds)) draw.variant |= VariantBits::kLamps;
        mRenderers.Add(*entry.renderer, entry.slot, draw, eye);
    }
    mCanvases.Flush();
    mCombiner.Combine(mWriter.plan, firstDraw);
}

void FrameBuilder::AddOutlines(const Eye& eye) {
    const RenderPipelineAsset* pipeline = Quality::Current().Pipeline();
    if (!pipeline || !pipeline->renderer) return;
    for (const RenderFeature& feature : pipeline->renderer->features) {
        if (!DrawsOutlines(feature)) continue;
        const size_t firstDraw = mWriter.plan.draws.size();
        for (const std::string& name : feature.layers) {
            const int layer = Layers::NameToLayer(name);
            for (const DrawQueue::Entry& entry : mQueue.Opaque()) {
                if (entry.renderer->Object().Layer() != layer) continue;
                mRenderers.Add(*entry.renderer, entry.slot, {.material = &mOutline, .tint = feature.color}, eye);
            }
        }
        mCombiner.Combine(mWriter.plan, firstDraw);
    }
}

void FrameBuilder::AddDepthCopy() {
    static const PropertyId kDepthTexture("_CameraDepthTexture");
    const PlannedPass scene = mWriter.CurrentPass();
    RenderTexture& copy = mDepthCopy.Resized(scene.target.color->Width(), scene.target.color->Height());
    ShaderGlobals::Values().SetTexture(kDepthTexture, &copy);
    mWriter.Begin("Depth", {.depth = &copy}).depthFrom = scene.target.DepthTexture();
    mWriter.Resume(scene, scene.name);
}

void FrameBuilder::AddLists(const Camera& camera, CameraEvent event, const Eye& eye) {
    for (const Camera::TimedList& timed : camera.CommandLists()) {
        if (timed.event == event && timed.list) AddCommands(mWriter, mRenderers, *timed.list, eye);
    }
}

void FrameBuilder::AddPostProcessing(const Camera& camera, RenderTexture& scene, RenderTexture& screen) {
    mWriter.Blit("Smooth", &scene, screen);
    mWriter.CurrentPass().coversAll = true;
    const Bloom* bloom = camera.postProcessing ? camera.GetComponent<Bloom>() : nullptr;
    if (!bloom || !bloom->Enabled()) return;

    // Copy the bright parts of the scene to a small texture. The shader reads the threshold from the tint.
    RenderTexture* glow = &mBright.Resized(scene.Width() / 4, scene.Height() / 4);
    RenderTexture* spare = &mBlurred.Resized(glow->Width(), glow->Height());
    mWriter.Blit("Bright", &scene, *glow, /*tint=*/Color::White() * bloom->threshold);

    // Blur them one to five times. Each time widens the glow. `skipIterations` is from 0 (widest) to 8 (narrowest).
    constexpr int kNarrowest = 8;
    const int blurCount = 1 + (kNarrowest - std::clamp(bloom->skipIterations, 0, kNarrowest)) / 2;
    for (int i = 0; i < blurCount; ++i) {
        mWriter.Blit("Blur", glow, *spare);
        std::swap(glow, spare);
    }
    mWriter.Blit("Glow", glow, screen, /*tint=*/Color::White() * bloom->intensity);
}

void FrameBuilder::AddOverlays(RenderTexture& screen) {
    mQueue.GatherOverlays();
    const DrawItem gui{.mesh = Gui::GetMesh(), .material = &mGui};
    if (mQueue.Transparent().empty() && !gui.mesh) return;

    // The vertices of overlays are in screen pixels. Their depth has no effect, so allow almost any.
    constexpr float kMaxDepth = 1e6f;
    PassValues values;
    values.projection = Matrix4x4::Ortho(0, float(screen.Width()), 0, float(screen.Height()), -kMaxDepth, kMaxDepth);
    values.viewProjection = values.projection;
    PlannedPass& pass = mWriter.Begin("Canvases", {&screen}, values);
    pass.testsDepth = false;
    pass.clearDepth = true;

    // The target has the size of the screen, and there is no eye, because canvases don't need one.
    constexpr float kScale = 1;
    AddEntries(mQueue.Transparent(), /*eye=*/{}, kScale);
    if (!gui.mesh) return;
    mCanvases.Add({&gui, 1}, /*root=*/nullptr, kScale);
    mCanvases.Flush();
}

}  // namespace Quillory
