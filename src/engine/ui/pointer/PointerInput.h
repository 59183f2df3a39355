#pragma once

#include "engine/base/Delegate.h"
#include "engine/base/Guarded.h"
#include "engine/ui/UIBehaviour.h"
#include "engine/ui/pointer/PointerHandlers.h"

namespace Quillory {

/// A graphic under a pixel.
struct PointerHit {
    Ref<SceneObject> object;
    Ref<Camera> camera;
};

/// Turns the touches into pointer events at the start of each frame. The topmost hit gets an event, or else its nearest
/// ancestor that handles this kind.
class PointerInput {
public:
    /// Pixels.
    static constexpr float kDragThreshold = 10;
    /// The pixels by which a thumb rolls in a tap: 1.25 mm on a phone, however fine its screen.
    static float TapRoll();

    /// Replaces the list; the topmost first.
    static void RaycastAll(Vector2 pixel, std::vector<PointerHit>& hits);
    static PointerHit Raycast(Vector2 pixel);
    /// As of the start of this frame, which includes a finger that was lifted in it.
    static bool IsPointerOverUI(int pointerId);
    /// Whether it was lifted in this frame, and that clicked something.
    static bool HasClicked(int pointerId);

    /// For an object that begins to take hits: the fingers that went down on it, and are still down, press it now.
    static void PressAgain(const SceneObject& object);

    /// The object that has the keys. A press selects the nearest object that handles selection, or none.
    static SceneObject* Selected();
    static void SetSelected(SceneObject* object);

    /// What lies above every canvas: where it answers true, nothing is hit.
    static void SetCover(const Delegate<bool(Vector2 pixel)>& covers);
    /// Whether gestures, which read the touches themselves, are to leave those alone that are over the UI.
    static bool UICompatibility();
    static void SetUICompatibility(bool compatible);

    /// The object itself or the nearest above it with an enabled handler of that kind.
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

    /// To the enabled handlers of that one object: `Send(object, &IPointerClickHandler::OnPointerClick, data)`.
    template <class Handler>
    static void Send(SceneObject* object, void (Handler::*event)(PointerEventData&), PointerEventData& data) {
        if (!object) return;
        ForEachComponent<Handler>(*object, [&](Handler& handler, Component& component) {
            if (!component.IsActiveAndEnabled()) return;
            Guarded(typeid(component), "PointerEvent", [&] { (handler.*event)(data); });
        });
    }

    /// Joins the frame; the first `GraphicRaycaster` sees to it.
    static void Start();
};

}  // namespace Quillory
