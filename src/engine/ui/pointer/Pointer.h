#pragma once

#include "engine/ui/pointer/PointerHandlers.h"

namespace Quillory {

/// Tracks what one finger or the mouse hovers over, presses and drags. Only used by `PointerInput`.
class Pointer {
public:
    explicit Pointer(int id) { mData.pointerId = id; }

    const PointerEventData& Data() const { return mData; }
    /// Whether the pointer has clicked something since the last `MoveTo`.
    bool HasClicked() const { return mHasClicked; }

    /// Sets the position that all other methods use.
    void MoveTo(Vector2 position, Vector2 delta);
    /// Notifies the objects that the pointer has entered or left since the last call.
    void Hover();
    /// Presses the object under the pointer, and selects it if it can be selected.
    void Press();
    /// Call this when an object starts to accept pointer hits. If the current press started at a point that
    /// the object covers, repeats the press and the drag since then, so that the object receives them.
    void PressAgain(const SceneObject& object);
    void Drag();
    /// Ends the press and the drag. If `mayClick` is false, this doesn't cause a click. Does nothing if the pointer
    /// isn't pressed.
    void Release(bool mayClick);
    void Scroll(Vector2 notches);
    /// Call this when the pointer is no longer over anything.
    void Leave();

private:
    using Receivers = std::vector<Ref<Component>>;

    /// If the object under the pointer has changed, notifies the one that the pointer has left and the one that it has
    /// entered. `hit` is null if the pointer isn't over anything.
    void Hover(SceneObject* hit);
    /// Returns how many pixels the pointer must move before the press becomes a drag.
    float DragThreshold() const;
    /// Starts the drag. If a different object was pressed, that object is released without a click.
    void BeginDrag();
    /// Calls `OnPointerUp` on everything that was pressed.
    void SendUp();

    PointerEventData mData;
    bool mDown = false, mHasClicked = false;
    /// The object that the pointer has entered, and the one to notify when it leaves. These may be different objects,
    /// because not every object that handles one of these events also handles the other.
    Ref<SceneObject> mEntered, mToExit;
    /// The pressed object. Differs from `pointerPress` if a handler has just passed the press on to another object.
    Ref<SceneObject> mPressed;
    /// The object that is clicked if the pointer is released over it.
    Ref<SceneObject> mClickable;
    /// Components that must still be notified when a press or drag ends, even if they are disabled by then.
    Receivers mPendingUp, mPendingEndDrag;
};

}  // namespace Quillory
