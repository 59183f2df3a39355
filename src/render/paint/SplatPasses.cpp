#include "core/managers/GlobalConst.h"
#include "core/profiling/ProfilerFactory.h"
#include "engine/base/Debug.h"
#include "engine/render/Camera.h"
#include "engine/render/Graphics.h"
#include "engine/render/materials/Shader.h"
#include "engine/render/materials/ShaderGlobals.h"
#include "render/paint/SplatDataPool.h"
#include "render/paint/SplatManager.h"
#include "render/paint/SplatObject.h"

namespace Quillory {

namespace {

/// Side length, in pixels, of the square that a compute thread group covers.
constexpr int numThreads = 8;
constexpr const char* SplatAtlasRenderTextureName = "_SplatAtlasTex";
/// Passes of the shader "Hidden/SplatBlit".
constexpr int kPaintPass = 0, kBleedPass = 2, kWipePass = 4;

void ClearRT(std::initializer_list<std::shared_ptr<RenderTexture>> textures) {
    CommandList list("Clear ink");
    for (const auto& texture : textures) {
        if (!texture) continue;
        list.SetRenderTarget(texture);
        list.ClearRenderTarget(Color::Clear());
    }
    Graphics::Execute(list);
}

/// Creates a disabled camera that clears the texture, and then only draws its command lists.
Camera& CreateCameraFor(const std::shared_ptr<RenderTexture>& target) {
    Camera& camera = SceneObject::Create("rtCameraObject").AddComponent<Camera>();
    camera.SetEnabled(false);
    // Settings that aren't listed here get their default values.
    camera.ReplaceSettings({.nearPlane = 0,
                            .farPlane = 1,
                            .orthographic = true,
                            .orthographicSize = 1,
                            .aspect = 1,
                            .cullingMask = 0,
                            .clear = CameraClear::SolidColor,
                            .backgroundColor = Color::Clear(),
                            .useOcclusionCulling = false,
                            .target = target});
    return camera;
}

/// Returns commands that draw each paintable mesh at its place in the ink texture, with the world positions as colours.
std::shared_ptr<CommandList> DrawWorldPositions(const std::shared_ptr<RenderTexture>& target) {
    const auto unwrap = std::make_shared<Material>(std::string("Hidden/UnwrapWorld"));
    const auto list = std::make_shared<CommandList>("Unwrap world");
    list->SetRenderTarget(target);
    list->ClearRenderTarget(Color::Clear());
    for (const Ref<SplatObject>& object : SplatDataPool::Instance().SplatObjWrapper) {
        if (!object) continue;
        const MaterialPropertyBlock& placeInTexture = object->GetPB();
        list->DrawMesh(object->GetMesh(), object->GetTransform().LocalToWorldMatrix(), unwrap, 0, 0, placeInTexture);
    }
    return list;
}

}  // namespace

bool SplatManager::TestTextureFormatSupportsRandomWrite(GraphicsFormat format) {
    RenderTexture probe(4, 4, 0, format);
    probe.enableRandomWrite = true;
    return Graphics::CanRenderTo(format) && probe.Create();
}

// Creates the textures that contain the ink, and the materials and shaders that paint it. Further calls have no effect.
void SplatManager::SetUpGpu(bool withComputeShader) {
    const bool isSetUp = splatTex != nullptr;
    if (isSetUp) return;

    // Without a compute shader, the ink is painted by copying it between two textures.
    useComputeShader = withComputeShader;
    if (!useComputeShader) Debug::LogWarning("Splat Use Double Blit");
    rtSize = Runtime::State<GlobalConst>().CurQuality == QualityEnum::ULTRA ? 2048 : 1600;
    if (!Initialize()) return;

    // `SplatDataPool` moves these objects to where ink is added or removed, to calculate the matrix for the shader.
    SplatDecalTF = &SceneObject::Create("SplatDecal", &GetTransform()).GetTransform();
    SplatDecalTF_Clear = &SceneObject::Create("SplatDecalClear", &GetTransform()).GetTransform();
    paintBlitMaterial = std::make_shared<Material>(std::string("Hidden/SplatBlit"));
    clearBlitMaterial = std::make_shared<Material>(*paintBlitMaterial);
    splatPaintCS = Shader::FromResources("SplatPaint");
    splatSmoothCS = Shader::FromResources("SplatSmooth");
    splatClearCS = Shader::FromResources("SplatClear");

    // Find out which point of the scene belongs to each point of the textures. Before `Start`, not all paintable
    // objects have been registered. `Start` then does this.
    if (mHasStarted) UnwrapWorld();
}

// Creates the textures. Returns false if the device doesn't support them, or if `ForceDisable` is set because no player
// can paint in this battle.
bool SplatManager::Initialize() {
    using enum GraphicsFormat;
    if (ForceDisable() || !Graphics::CanRenderTo(R16G16B16A16_SFloat) || !Graphics::CanRenderTo(R8G8_UNorm))
        return false;
    const auto make = [&](GraphicsFormat format) {
        auto texture = std::make_shared<RenderTexture>(rtSize, rtSize, 0, format);
        texture->wrap = TextureWrap::Clamp;
        return texture;
    };
    // Compute shaders can't write to textures with two channels.
    const auto worldPositions = make(R16G16B16A16_SFloat), ink = make(useComputeShader ? R8G8B8A8_UNorm : R8G8_UNorm);
    ink->enableRandomWrite = useComputeShader;
    if (!worldPositions->Create() || !ink->Create()) {
        Debug::LogError("Can't Create RT ! Disable Splat");
        return false;
    }
    worldPosTex = worldPositions;
    splatTex = ink;
    // Only needed for blits, which can't read and write the same texture.
    if (!useComputeShader) splatTexAlt = make(R8G8_UNorm);
    ClearRT({worldPosTex, splatTex, splatTexAlt});
    ShaderGlobals::Values().SetColor("g_SplatColor1", SplatChannel1);
    ShaderGlobals::Values().SetColor("g_SplatColor2", SplatChannel2);
    ShaderGlobals::Values().SetTexture(SplatAtlasRenderTextureName, splatTex);
    return true;
}

void SplatManager::Start() {
    mHasStarted = true;
    if (EnableSplat()) UnwrapWorld();
}

// Renders the world position of each point of the ink texture into `worldPosTex`, where the shaders for painting find
// the points that a splat covers.
void SplatManager::UnwrapWorld() {
    Camera& camera = CreateCameraFor(worldPosTex);
    rtCamera = &camera;
    const auto list = DrawWorldPositions(worldPosTex);
    camera.AddCommandList(CameraEvent::AfterEverything, list);
    camera.Render();
    camera.RemoveCommandList(CameraEvent::AfterEverything, list.get());
    ExtendWorldPositions();
}

void SplatManager::ExtendWorldPositions() {
    paintBlitMaterial->SetVector("_SplatTexSize", {float(rtSize), float(rtSize), 0, 0});
    const auto spare = RenderTexture::GetTemporary(rtSize, rtSize, 0, worldPosTex->Format());
    Graphics::Blit(worldPosTex, spare, paintBlitMaterial, kBleedPass);
    Graphics::Blit(spare, worldPosTex, paintBlitMaterial, kBleedPass);
    RenderTexture::ReleaseTemporary(spare.get());
}

void SplatManager::ClearAllPaint() {
    ClearRT({splatTex, splatTexAlt});
}

template <class Command>
bool SplatManager::HasWork(std::vector<Command>& queue) const {
    if (!splatTexture) queue.clear();
    return EnableSplat() && !queue.empty();
}

// Paints or removes the next `SplatPerFrame` splats in the queue. The material receives them as arrays.
template <class Command>
void SplatManager::BlitSplats(std::vector<Command>& queue, const std::shared_ptr<Material>& material, int pass,
                              const char* name) {
    if (!HasWork(queue) || !splatTexAlt) return;
    const auto profiler = ProfilerFactory::GetAndStartProfiler(name);
    // The other commands remove splats, regardless of their colour channel.
    constexpr bool kPaints = std::is_same_v<Command, SplatCommand>;
    const size_t count = std::min<size_t>(queue.size(), std::clamp(SplatPerFrame, 0, kMaxSplats));
    std::array<Matrix4x4, kMaxSplats> matrices;
    std::array<Vector4, kMaxSplats> tiles, masks;
    for (size_t i = 0; i < count; ++i) {
        matrices[i] = queue[i].matrix;
        tiles[i] = queue[i].scaleBias;
        if constexpr (kPaints) masks[i] = queue[i].channelMask;
    }
    queue.erase(queue.begin(), queue.begin() + count);

    material->SetVector("_SplatTexSize", {float(rtSize), float(rtSize), 0, 0});
    material->SetMatrixArray("_SplatMatrix", matrices);
    material->SetVectorArray("_SplatScaleBias", tiles);
    if (kPaints) material->SetVectorArray("_SplatChannelMask", masks);
    material->SetInt("_TotalSplats", static_cast<int32_t>(count));
    material->SetTexture("_WorldPosTex", worldPosTex);
    BlitToOtherTexture(material, pass);
}

void SplatManager::BlitToOtherTexture(const std::shared_ptr<Material>& material, int pass) {
    const auto& last = evenFrame ? splatTexAlt : splatTex;
    const auto& target = evenFrame ? splatTex : splatTexAlt;
    material->SetTexture("_LastSplatTex", last);
    Graphics::Blit(splatTexture, target, material, pass);
    ShaderGlobals::Values().SetTexture(SplatAtlasRenderTextureName, target);
    evenFrame = !evenFrame;
}

// Paints or removes all splats in the queue at once. The shader runs for each pixel of the ink texture.
template <class Command>
void SplatManager::ComputeSplats(std::vector<Command>& queue, const std::shared_ptr<Shader>& shader, const char* name) {
    if (!HasWork(queue)) return;
    const auto profiler = ProfilerFactory::GetAndStartProfiler(name);
    const auto splatBuffer = std::make_shared<ComputeBuffer>(queue.size(), sizeof(Command));
    splatBuffer->SetData(std::as_bytes(std::span(queue)));
    ShaderValues values;
    values.SetBuffer("_SplatCommands", splatBuffer);
    values.SetInt("_CommandCount", static_cast<int32_t>(queue.size()));
    values.SetTexture("_WorldPosTex", worldPosTex);
    values.SetTexture("_SplatTex", splatTex);
    values.SetTexture("_SplatTexture", splatTexture);
    if (shader) Graphics::Dispatch(shader, values, rtSize / numThreads, rtSize / numThreads);
    queue.clear();
}

void SplatManager::PaintSplatsNormal() {
    BlitSplats(SplatDataPool::Instance().SplatCommands, paintBlitMaterial, kPaintPass, "Splat.PaintNormal");
}

void SplatManager::PaintClearCommands() {
    BlitSplats(SplatDataPool::Instance().ClearCommands, clearBlitMaterial, kWipePass, "Splat.ClearNormal");
}

void SplatManager::PaintSplatsCS() {
    ComputeSplats(SplatDataPool::Instance().SplatCommands, splatPaintCS, "Splat.PaintCS");
}

void SplatManager::ClearSplatsCS() {
    ComputeSplats(SplatDataPool::Instance().ClearCommands, splatClearCS, "Splat.ClearCS");
}

}  // namespace Quillory
