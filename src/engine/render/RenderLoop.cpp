#include "engine/render/RenderLoop.h"

#include "engine/base/CallGuarded.h"
#include "engine/base/Runtime.h"
#include "engine/math/Frustum.h"
#include "engine/render/Camera.h"
#include "engine/render/Graphics.h"
#include "engine/render/LODGroup.h"
#include "engine/render/Quality.h"
#include "engine/scene/EnabledList.h"
#include "engine/scene/FrameLoop.h"
#include "engine/time/Time.h"

namespace Quillory {

RenderLoop::RenderLoop() {
    FrameLoop::Add(FrameStage::Culling, Bind<&RenderLoop::BeforeDrawing>(this));
    FrameLoop::Add(FrameStage::Draw, Bind<&RenderLoop::Draw>(this));
}

RenderLoop& RenderLoop::Get() {
    return Runtime::State<RenderLoop>();
}

void RenderLoop::Notify(const Component& sibling, void (Component::*callback)(), const char* name) {
    // A callback may add or destroy components, so find the next component by its ID after each call. The list is in
    // order of creation, which is also the order of the IDs. Destroyed components stay in memory until the end of the
    // frame.
    const auto& components = sibling.Object().Components();
    size_t i = 0;
    while (i < components.size()) {
        Component* component = components[i].get();
        if (component->mRunning) CallGuarded(typeid(*component), name, [&] { (component->*callback)(); });
        const int32_t lastCalled = component->InstanceId();

        // If components before this one were destroyed, the index is wrong. Search from the start.
        const bool isStillAtIndex = i < components.size() && components[i].get() == component;
        if (!isStillAtIndex) i = 0;
        while (i < components.size() && components[i]->InstanceId() <= lastCalled) ++i;
    }
}

/// Sorts the base cameras by depth. Each is followed by the overlay cameras of its stack.
void RenderLoop::UpdateRenderOrder() {
    mBaseCameras = cameras;
    std::erase_if(mBaseCameras, [](const Camera* camera) { return camera->renderType != CameraRenderType::Base; });
    std::ranges::sort(mBaseCameras, {}, [](const Camera* camera) {
        return std::pair(std::isnan(camera->depth) ? 0 : camera->depth, camera->InstanceId());
    });
    renderOrder.clear();
    for (Camera* base : mBaseCameras) {
        renderOrder.emplace_back(base);
        for (const Ref<Camera>& overlay : base->stack) {
            const bool isShown =
                overlay && overlay->IsActiveAndEnabled() && overlay->renderType == CameraRenderType::Overlay;
            if (isShown) renderOrder.push_back(overlay);
        }
    }
}

void RenderLoop::Cull(Camera& camera) {
    // Mark the renderers that are hidden because their `LODGroup` shows another level.
    const uint64_t culling = ++mCullings;
    for (LODGroup* group : EnabledList<LODGroup>::All()) group->HideOtherLevels(camera, culling);

    const Frustum frustum(camera.ProjectionMatrix() * camera.WorldToCameraMatrix());
    const Vector3 eye = camera.GetTransform().Position();
    const float shadowDistance = Quality::Current().shadowDistance;
    const auto& portals = EnabledList<OcclusionPortal>::All();
    const auto isBehindPortal = [&](const Bounds& bounds) {
        return camera.useOcclusionCulling && !camera.orthographic &&
               std::ranges::any_of(portals, [&](const OcclusionPortal* portal) { return portal->Hides(bounds, eye); });
    };

    camera.mVisible.clear();
    camera.mCasters.clear();
    for (Renderer* renderer : renderers) {
        const bool isHiddenByGroup = renderer->mHiddenInCulling == culling;
        if (isHiddenByGroup || !camera.Sees(renderer->Object().Layer())) continue;
        const CulledRenderer found{renderer, renderer->WorldBounds()};
        const ShadowCastingMode mode = renderer->shadowCastingMode;
        if (mode != ShadowCastingMode::ShadowsOnly && frustum.Intersects(found.bounds) && !isBehindPortal(found.bounds))
            camera.mVisible.push_back(found);
        // An object out of view can still cast a shadow into it.
        if (mode != ShadowCastingMode::Off && Distance(found.bounds.ClosestPoint(eye), eye) < shadowDistance) {
            camera.mCasters.push_back(found);
        }
    }
}

void RenderLoop::Prepare(Camera& camera) {
    Notify(camera, &Component::OnPreCull, "OnPreCull");
    if (!camera.Alive()) return;
    Cull(camera);

    const uint64_t frame = Time::FrameCount();
    for (const CulledRenderer& found : camera.mVisible) {
        // A callback may have destroyed the renderer.
        Renderer* renderer = found.renderer.Get();
        if (!renderer) continue;
        renderer->mSeenInFrame = frame;
        const bool wasVisible = std::exchange(renderer->mVisible, true);
        if (!wasVisible) {
            mSeenRenderers.push_back(found.renderer);
            Notify(*renderer, &Component::OnBecameVisible, "OnBecameVisible");
        }
        Notify(*renderer, &Component::OnWillRenderObject, "OnWillRenderObject");
    }
    Notify(camera, &Component::OnPreRender, "OnPreRender");
}

void RenderLoop::NotifyInvisible() {
    // Move the renderers that are out of view to a list of their own. This also removes those that were destroyed.
    const auto isOutOfView = [frame = Time::FrameCount()](const Ref<Renderer>& renderer) {
        return !renderer || renderer->mSeenInFrame != frame;
    };
    mOutOfView.clear();
    std::ranges::copy_if(mSeenRenderers, std::back_inserter(mOutOfView), isOutOfView);
    std::erase_if(mSeenRenderers, isOutOfView);

    // Update all renderers before calling any callback. The callbacks may destroy renderers.
    for (const Ref<Renderer>& renderer : mOutOfView) {
        if (renderer) renderer->mVisible = false;
    }
    for (const Ref<Renderer>& renderer : mOutOfView) {
        if (renderer) Notify(*renderer, &Component::OnBecameInvisible, "OnBecameInvisible");
    }
}

void RenderLoop::BeforeDrawing() {
    UpdateRenderOrder();
    for (const Ref<Camera>& reference : renderOrder) {
        Camera* camera = reference.Get();
        if (!camera) continue;
        // While `mBusy` is set, `RenderNow` rejects the camera, because the callbacks may call it. If they destroy the
        // camera, it stays in memory until the end of the frame.
        camera->mBusy = true;
        CallGuarded(typeid(Camera), "culling", [&] { Prepare(*camera); });
        camera->mBusy = false;
    }
    NotifyInvisible();
}

void RenderLoop::Draw() {
    if (RenderDevice* device = Graphics::Device()) device->DrawFrame();
    for (const Ref<Camera>& camera : renderOrder) {
        if (camera) Notify(*camera, &Component::OnPostRender, "OnPostRender");
    }
}

void RenderLoop::RenderNow(Camera& camera) {
    // A callback has asked for the same camera again.
    if (camera.mBusy) return Debug::LogError("{0} is already being rendered", camera.Object().Name());

    // If a callback destroys the camera, it stays in memory until the end of the frame.
    camera.mBusy = true;
    CallGuarded(typeid(Camera), "Render", [&] {
        Prepare(camera);
        if (RenderDevice* device = Graphics::Device(); device && camera.Alive()) device->Render(camera);
        Notify(camera, &Component::OnPostRender, "OnPostRender");
    });
    camera.mBusy = false;
}

}  // namespace Quillory
