#pragma once

#include "engine/scene/SceneObject.h"

namespace Quillory {

class Camera;

enum class PointerButton { Left, Right, Middle };

/// State of one finger or the mouse. Positions are in pixels from the bottom left of the screen.
struct PointerEventData {
    static constexpr int kNoPointer = -1;

    /// The finger's id; 0 for the mouse.
    int pointerId = kNoPointer;
    PointerButton button = PointerButton::Left;
    Vector2 position;
    Vector2 pressPosition;
    /// Movement since the last frame.
    Vector2 delta;
    /// Movement of the mouse wheel in notches; positive y is away from the player.
    Vector2 scrollDelta;

    /// The topmost object under the pointer.
    Ref<SceneObject> currentHit;
    /// The camera of the object's canvas; null for an overlay.
    Ref<Camera> camera;
    Ref<Camera> pressCamera;

    bool eligibleForClick = false;
    bool dragging = false;
    /// Handlers set this to false if the drag should start at the first pixel.
    bool useDragThreshold = true;
    /// The object that receives the release. Handlers may replace it.
    Ref<SceneObject> pointerPress;
    /// The object that receives the drag. Handlers may replace it.
    Ref<SceneObject> pointerDrag;
};

// A component handles a kind of event by deriving from its interface.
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
/// Also called if the component was hidden or disabled after the press.
QUILLORY_POINTER_HANDLER(IPointerUpHandler, OnPointerUp)
QUILLORY_POINTER_HANDLER(IPointerClickHandler, OnPointerClick)
/// Called at the press, on the object that would receive the drag.
QUILLORY_POINTER_HANDLER(IPrepareDragHandler, OnPrepareDrag)
QUILLORY_POINTER_HANDLER(IBeginDragHandler, OnBeginDrag)
QUILLORY_POINTER_HANDLER(IDragHandler, OnDrag)
/// Also called if the component was hidden or disabled after the start of the drag.
QUILLORY_POINTER_HANDLER(IEndDragHandler, OnEndDrag)
QUILLORY_POINTER_HANDLER(IScrollHandler, OnScroll)
QUILLORY_POINTER_HANDLER(ISelectHandler, OnSelect)
QUILLORY_POINTER_HANDLER(IDeselectHandler, OnDeselect)
/// Called in each frame, on the selected object.
QUILLORY_POINTER_HANDLER(IUpdateSelectedHandler, OnUpdateSelected)
#undef QUILLORY_POINTER_HANDLER

}  // namespace Quillory
