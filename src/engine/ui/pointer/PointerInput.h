#pragma once

#include "engine/base/Delegate.h"
#include "engine/base/Guarded.h"
#include "engine/ui/UIBehaviour.h"
#include "engine/ui/pointer/PointerHandlers.h"

namespace Quillory {

/// A graphic that was hit, and the event camera of its canvas.
struct PointerHit {
    Ref<SceneObject> object;
    Ref<Camera> camera;
};

/// Turns touches into pointer events at the start of each frame. An event goes to the topmost object under the finger
/// or, if that doesn't handle it, to the nearest object above it in the tree that does.
class PointerInput {
public:
    /// How far a pointer has to move before a drag starts, in pixels.
    static constexpr float kDragThreshold = 10;
    /// Returns how far a thumb may roll during a tap, in pixels. On a phone, this is 1.25 mm at any resolution.
    static float TapTolerance();

    /// Replaces the contents of `hits` with everything that is hit at a pixel, topmost first.
    static void RaycastAll(Vector2 pixel, std::vector<PointerHit>& hits);
    static PointerHit Raycast(Vector2 pixel);
    /// Returns whether the pointer was over the UI at the start of this frame, even if the finger was lifted in this
    /// frame.
    static bool IsPointerOverUI(int pointerId);
    /// Returns whether the pointer was released in this frame and clicked something.
    static bool HasClicked(int pointerId);

    /// Call this when an object starts to receive hits. Fingers that are already down on it then press it.
    static void PressAgain(const SceneObject& object);

    /// The object that receives keyboard input. Every press selects the nearest object that handles selection, or none.
    static SceneObject* Selected();
    static void SetSelected(SceneObject* object);

    /// Sets a callback that returns whether something above all canvases covers a pixel. There, the pointer hits
    /// nothing.
    static void SetHitBlocker(const Delegate<bool(Vector2 pixel)>& blocks);
    /// Whether gestures, which read the touches themselves, should ignore touches over the UI.
    static bool UICompatibility();
    static void SetUICompatibility(bool compatible);

    /// Returns the object or the nearest one above it with an enabled handler of that kind; null if there is none.
    template <class Handler>
    static SceneObject* FindHandler(SceneObject* object) {
        for (Transform* place = object ? &object->GetTransform() : nullptr; place; place = place->Parent()) {
            bool handles = false;
            ForEachComponent<Handler>(
                place->Object(), [&](Handler&, Component& component) { handles |= component.IsActiveAndEnabled(); });
            if (handles) return &place->Object();
        }
        return nullptr;
    }

    /// Calls the enabled handlers on this object only: `Send(object, &IPointerClickHandler::OnPointerClick, data)`.
    template <class Handler>
    static void Send(SceneObject* object, void (Handler::*event)(PointerEventData&), PointerEventData& data) {
        if (!object) return;
        ForEachComponent<Handler>(*object, [&](Handler& handler, Component& component) {
            if (!component.IsActiveAndEnabled()) return;
            Guarded(typeid(component), "PointerEvent", [&] { (handler.*event)(data); });
        });
    }

    /// Adds the pointer events to the frame loop. Only the first call has an effect.
    static void Start();
};

}  // namespace Quillory
