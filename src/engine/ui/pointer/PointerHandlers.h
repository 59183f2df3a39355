#pragma once

#include "engine/scene/SceneObject.h"

namespace Quillory {

class Camera;

enum class PointerButton { Left, Right, Middle };

/// One finger, or the mouse, from its press to its release. Places are pixels from the bottom left of the screen.
struct PointerEventData {
    static constexpr int kNoPointer = -1;

    /// The finger's id; the mouse is 0.
    int pointerId = kNoPointer;
    PointerButton button = PointerButton::Left;
    Vector2 position;
    Vector2 pressPosition;
    /// Since the last frame.
    Vector2 delta;
    /// Notches of the wheel; away from the player is up.
    Vector2 scrollDelta;

    /// The topmost object under the pointer, and its canvas's camera: none for an overlay.
    Ref<SceneObject> currentHit;
    Ref<Camera> camera;
    Ref<Camera> pressCamera;

    bool eligibleForClick = false;
    bool dragging = false;
    /// Cleared by who wants a drag from the first pixel.
    bool useDragThreshold = true;
    /// Who gets the release, and who the drag. A handler may put in others.
    Ref<SceneObject> pointerPress;
    Ref<SceneObject> pointerDrag;
};

// A component takes a kind of event by deriving from its interface.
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
/// Also comes to a component that was hidden or switched off since the press.
QUILLORY_POINTER_HANDLER(IPointerUpHandler, OnPointerUp)
QUILLORY_POINTER_HANDLER(IPointerClickHandler, OnPointerClick)
/// At the press, to the object that would get the drag.
QUILLORY_POINTER_HANDLER(IPrepareDragHandler, OnPrepareDrag)
QUILLORY_POINTER_HANDLER(IBeginDragHandler, OnBeginDrag)
QUILLORY_POINTER_HANDLER(IDragHandler, OnDrag)
/// Also comes to a component that was hidden or switched off since the drag began.
QUILLORY_POINTER_HANDLER(IEndDragHandler, OnEndDrag)
QUILLORY_POINTER_HANDLER(IScrollHandler, OnScroll)
QUILLORY_POINTER_HANDLER(ISelectHandler, OnSelect)
QUILLORY_POINTER_HANDLER(IDeselectHandler, OnDeselect)
/// Every frame, to the selected object.
QUILLORY_POINTER_HANDLER(IUpdateSelectedHandler, OnUpdateSelected)
#undef QUILLORY_POINTER_HANDLER

}  // namespace Quillory
