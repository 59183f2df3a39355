#pragma once

#include "engine/base/CallGuarded.h"
#include "engine/base/Delegate.h"
#include "engine/ui/UIBehaviour.h"
#include "engine/ui/pointer/PointerHandlers.h"

namespace Quillory {

/// A graphic under the pointer, and the event camera of its canvas.
struct PointerHit {
    Ref<SceneObject> object;
    Ref<Camera> camera;
};

/// Converts touches to pointer events at the start of each frame. An event is sent to the topmost object under the
/// finger. If that object doesn't handle it, the event is sent to the nearest ancestor that does.
class PointerInput {
public:
    /// Minimum movement before a drag starts, in pixels.
    static constexpr float kDragThreshold = 10;
    /// Returns how far a thumb may roll during a tap, in pixels. On a phone, this corresponds to 1.25 mm.
    static float TapTolerance();

    /// Replaces the contents of `hits` with everything at a pixel, topmost first.
    static void RaycastAll(Vector2 pixel, std::vector<PointerHit>& hits);
    static PointerHit Raycast(Vector2 pixel);
    /// Returns whether the pointer was over the UI at the start of this frame. Also true if the finger was lifted in
    /// this frame.
    static bool IsPointerOverUI(int pointerId);
    /// Returns whether the pointer was released in this frame, causing a click.
    static bool HasClicked(int pointerId);

    /// Call this when an object starts to accept pointer hits. A finger that was put down at the
    /// object's position, and is still down, then presses the object.
    static void PressAgain(const SceneObject& object);

    /// The object that receives keyboard input. Each press selects the nearest object that handles selection; if there
    /// is none, nothing is selected.
    static SceneObject* Selected();
    static void SetSelected(SceneObject* object);

    /// Sets a callback that returns whether something in front of all canvases covers a pixel. If so, the pointer hits
    /// nothing there.
    static void SetHitBlocker(const Delegate<bool(Vector2 pixel)>& blocks);
    /// Whether gestures should ignore touches over the UI. Code that detects gestures reads the touches directly, so it
    /// has to check this flag itself.
    static bool UICompatibility();
    static void SetUICompatibility(bool compatible);

    /// Returns the nearest object that has an enabled component of type `Handler`: `object` or one of its ancestors.
    /// Null if there is none.
    template <class Handler>
    static SceneObject* FindHandler(SceneObject* object) {
        for (Transform* transform = object ? &object->GetTransform() : nullptr; transform;
             transform = transform->Parent()) {
            bool handles = false;
            ForEachComponent<Handler>(transform->Object(), [&](Handler&, Component& component) {
                handles |= component.IsActiveAndEnabled();
            });
            if (handles) return &transform->Object();
        }
        return nullptr;
    }

    /// Calls the enabled handlers on this object only. Usage:
    /// `Send(object, &IPointerClickHandler::OnPointerClick, data)`.
    template <class Handler>
    static void Send(SceneObject* object, void (Handler::*event)(PointerEventData&), PointerEventData& data) {
        if (!object) return;
        ForEachComponent<Handler>(*object, [&](Handler& handler, Component& component) {
            if (!component.IsActiveAndEnabled()) return;
            CallGuarded(typeid(component), "PointerEvent", [&] { (handler.*event)(data); });
        });
    }

    /// Adds the pointer events to the frame loop. Further calls have no effect.
    static void Start();
};

}  // namespace Quillory
