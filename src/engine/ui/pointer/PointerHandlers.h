#pragma once

#include "engine/scene/SceneObject.h"

namespace Quillory {

class Camera;

enum class PointerButton { Left, Right, Middle };

/// State of a finger or the mouse. Positions are in pixels from the bottom left of the screen.
struct PointerEventData {
    static constexpr int kNoPointer = -1;

    /// The finger's ID; 0 for the mouse.
    int pointerId = kNoPointer;
    PointerButton button = PointerButton::Left;
    Vector2 position;
    Vector2 pressPosition;
    /// Movement since the last frame.
    Vector2 delta;
    /// Mouse wheel movement in notches; positive y is away from the player.
    Vector2 scrollDelta;

    /// The topmost object under the pointer.
    Ref<SceneObject> currentHit;
    /// Camera of the canvas that `currentHit` is on; null for an overlay.
    Ref<Camera> camera;
    Ref<Camera> pressCamera;

    bool eligibleForClick = false;
    bool dragging = false;
    /// Handlers can set this to false to start the drag at the first pixel of movement.
    bool useDragThreshold = true;
    /// The object that will receive the release. Handlers may replace it.
    Ref<SceneObject> pointerPress;
    /// The object that will receive the drag. Handlers may replace it.
    Ref<SceneObject> pointerDrag;
};

// To receive one of these events, a component derives from the interface for that event.
#define QUILLORY_POINTER_HANDLER(Interface, Method)      \
    class Interface {                                    \
    public:                                              \
        virtual void Method(PointerEventData& data) = 0; \
                                                         \
    protected:                                           \
        ~Interface() = default;                          \
    };

QUILLORY_POINTER_HANDLER(IPointerEnterHandler, OnPointerEnter)
QUILLORY_POINTER_HANDLER(IPointerExitHandler, OnPointerExit)
QUILLORY_POINTER_HANDLER(IPointerDownHandler, OnPointerDown)
/// Called when the pointer is released, even if the component was hidden or disabled since the press.
QUILLORY_POINTER_HANDLER(IPointerUpHandler, OnPointerUp)
QUILLORY_POINTER_HANDLER(IPointerClickHandler, OnPointerClick)
/// Called as soon as the pointer is pressed, on the object that would receive a drag.
QUILLORY_POINTER_HANDLER(IPrepareDragHandler, OnPrepareDrag)
QUILLORY_POINTER_HANDLER(IBeginDragHandler, OnBeginDrag)
QUILLORY_POINTER_HANDLER(IDragHandler, OnDrag)
/// Called when a drag ends, even if the component was hidden or disabled since the drag started.
QUILLORY_POINTER_HANDLER(IEndDragHandler, OnEndDrag)
QUILLORY_POINTER_HANDLER(IScrollHandler, OnScroll)
QUILLORY_POINTER_HANDLER(ISelectHandler, OnSelect)
QUILLORY_POINTER_HANDLER(IDeselectHandler, OnDeselect)
/// Called on the selected object in every frame.
QUILLORY_POINTER_HANDLER(IUpdateSelectedHandler, OnUpdateSelected)
#undef QUILLORY_POINTER_HANDLER

}  // namespace Quillory
