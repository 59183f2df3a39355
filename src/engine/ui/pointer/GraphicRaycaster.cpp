#include "engine/ui/pointer/GraphicRaycaster.h"

#include "engine/base/Runtime.h"
#include "engine/render/Camera.h"
#include "engine/scene/ComponentClass.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/IRaycastFilter.h"
#include "engine/ui/Masks.h"

namespace Quillory {

namespace {

/// List that is reused by each cast. `Cast` moves it out of here while it runs, because a raycast filter may start
/// another cast.
struct CastCanvases {
    std::vector<Canvas*> sorted;
};

bool HasRaycaster(const Canvas& canvas) {
    const auto* raycaster = canvas.GetComponent<GraphicRaycaster>();
    return raycaster && raycaster->Enabled();
}

bool LetsThrough(const Transform& transform) {
    const CanvasGroup* group = CanvasGroup::Of(transform);
    return group && !group->BlocksRaycasts();
}

/// Returns whether the canvas is visible. If it has a camera, the camera must be enabled; in world space, there must at
/// least be a main camera.
bool IsDrawn(const Canvas& canvas) {
    const Camera* own = canvas.WorldCamera();
    return own ? own->Enabled() : canvas.GetRenderMode() != RenderMode::World || canvas.EventCamera();
}

/// Searches the graphics of a canvas, front to back. Includes nested canvases that don't override sorting.
struct CanvasCast {
    const Canvas& sorting;
    const Vector2 pixel;
    std::vector<PointerHit>& hits;
    const size_t maxHits;
    Camera* const camera = sorting.EventCamera();

    void Visit(const Transform& transform, bool takesHits) {
        const RectTransform* rect = RectTransform::Of(transform);
        if (const Canvas* canvas = rect ? rect->roles.canvas.Get() : nullptr) {
            if (canvas != &sorting && (!canvas->Enabled() || canvas->OverrideSorting())) return;
            takesHits = HasRaycaster(*canvas);
        }
        if (rect && LetsThrough(transform)) return;
        for (size_t i = transform.ChildCount(); i-- > 0 && hits.size() < maxHits;) {
            if (i < transform.ChildCount() && transform.Children()[i]->Object().ActiveSelf())
                Visit(*transform.Children()[i], takesHits);
        }
        const Graphic* graphic = rect && takesHits && hits.size() < maxHits ? rect->roles.graphic.Get() : nullptr;
        if (!graphic || !graphic->Enabled() || !graphic->RaycastTarget()) return;
        if (rect->ContainsScreenPoint(pixel, camera) && Passes(*graphic)) hits.push_back({&transform.Object(), camera});
    }

    bool Passes(const Graphic& graphic) const {
        bool passes = true, masked = graphic.Maskable();
        for (const Transform* transform = &graphic.GetTransform(); transform && passes;
             transform = transform->Parent()) {
            if (LetsThrough(*transform)) return false;
            ForEachComponent<IRaycastFilter>(transform->Object(), [&](IRaycastFilter& filter, Component& component) {
                if (!passes || !component.Enabled() || (!masked && dynamic_cast<MaskBase*>(&component))) return;
                CallGuarded(typeid(component), "IsRaycastLocationValid",
                            [&] { passes = filter.IsRaycastLocationValid(pixel, camera); });
            });
            if (transform == &sorting.GetTransform()) masked = false;
        }
        return passes;
    }
};

}  // namespace

void GraphicRaycaster::Cast(Vector2 pixel, std::vector<PointerHit>& hits, size_t maxHits) {
    std::vector<Canvas*> sorted = std::move(Runtime::State<CastCanvases>().sorted);
    Canvas::CollectSorted(sorted);
    for (size_t i = sorted.size(); i-- > 0 && hits.size() < maxHits;) {
        const Canvas& canvas = *sorted[i];
        if (!canvas.Alive() || !IsDrawn(canvas)) continue;
        CanvasCast{canvas, pixel, hits, maxHits}.Visit(canvas.GetTransform(), false);
    }
    Runtime::State<CastCanvases>().sorted = std::move(sorted);
}

REGISTER_COMPONENT(GraphicRaycaster)

}  // namespace Quillory
