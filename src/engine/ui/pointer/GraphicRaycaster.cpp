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

/// List that is reused by each cast.
struct CastCanvases {
    std::vector<Canvas*> sorted;
};

bool HasRaycaster(const Canvas& canvas) {
    const auto* raycaster = canvas.GetComponent<GraphicRaycaster>();
    return raycaster && raycaster->Enabled();
}

/// Returns whether a `CanvasGroup` on the object makes the pointer ignore the object and its descendants.
bool IsIgnoredByPointer(const Transform& transform) {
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
    /// The canvas at the top of the searched tree: a root canvas, or a nested one that overrides sorting.
    const Canvas& topCanvas;
    const Vector2 pixel;
    std::vector<PointerHit>& hits;
    const size_t maxHits;
    Camera* const camera = topCanvas.EventCamera();

    /// Searches an object and its descendants. `hasRaycaster` is whether the nearest canvas has a `GraphicRaycaster`.
    void Visit(const Transform& transform, bool hasRaycaster) {
        const RectTransform* rect = RectTransform::Of(transform);
        if (const Canvas* canvas = rect ? rect->roles.canvas.Get() : nullptr) {
            // A disabled canvas is invisible. One that overrides sorting is searched separately, by `Cast`.
            const bool isNested = canvas != &topCanvas;
            if (isNested && (!canvas->Enabled() || canvas->OverrideSorting())) return;
            hasRaycaster = HasRaycaster(*canvas);
        }
        // A `CanvasGroup` can make the pointer ignore the object and all its descendants.
        if (rect && IsIgnoredByPointer(transform)) return;

        // Children are in front of their parent, and the last child is in front of the others. Check the index again
        // each time: raycast filters can run any code, and may have removed children.
        for (size_t i = transform.ChildCount(); i-- > 0 && hits.size() < maxHits;) {
            if (i >= transform.ChildCount()) continue;
            const Transform& child = *transform.Children()[i];
            if (child.Object().ActiveSelf()) Visit(child, hasRaycaster);
        }

        if (!rect || !hasRaycaster || hits.size() >= maxHits) return;
        const Graphic* graphic = rect->roles.graphic.Get();
        if (!graphic || !graphic->Enabled() || !graphic->RaycastTarget()) return;
        if (rect->ContainsScreenPoint(pixel, camera) && PassesFilters(*graphic)) {
            hits.push_back({&transform.Object(), camera});
        }
    }

    /// Returns whether all raycast filters on the graphic's object and its ancestors, such as masks, accept the pixel.
    bool PassesFilters(const Graphic& graphic) const {
        bool isAccepted = true, masksApply = graphic.Maskable();
        const Transform* transform = &graphic.GetTransform();
        while (transform && isAccepted) {
            // The search has started at `topCanvas`, so the groups above it must still be checked.
            if (IsIgnoredByPointer(*transform)) return false;
            ForEachComponent<IRaycastFilter>(transform->Object(), [&](IRaycastFilter& filter, Component& component) {
                if (!isAccepted || !component.Enabled()) return;
                if (!masksApply && dynamic_cast<MaskBase*>(&component)) return;
                CallGuarded(typeid(component), "IsRaycastLocationValid",
                            [&] { isAccepted = filter.IsRaycastLocationValid(pixel, camera); });
            });
            // The remaining ancestors are outside the searched canvas. Their masks don't clip it.
            if (transform == &topCanvas.GetTransform()) masksApply = false;
            transform = transform->Parent();
        }
        return isAccepted;
    }
};

}  // namespace

void GraphicRaycaster::Cast(Vector2 pixel, std::vector<PointerHit>& hits, size_t maxHits) {
    // Take the reused list out of the shared state in the meantime, because a raycast filter may start another cast.
    std::vector<Canvas*> sorted = std::move(Runtime::State<CastCanvases>().sorted);
    Canvas::CollectSorted(sorted);
    for (size_t i = sorted.size(); i-- > 0 && hits.size() < maxHits;) {
        const Canvas& canvas = *sorted[i];
        // A filter may have destroyed the canvas, which then stays in memory until the end of the frame.
        if (!canvas.Alive() || !IsDrawn(canvas)) continue;
        CanvasCast{canvas, pixel, hits, maxHits}.Visit(canvas.GetTransform(), /*hasRaycaster=*/false);
    }
    Runtime::State<CastCanvases>().sorted = std::move(sorted);
}

REGISTER_COMPONENT(GraphicRaycaster)

}  // namespace Quillory
