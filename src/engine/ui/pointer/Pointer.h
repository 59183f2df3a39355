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
    void Hover();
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

    void Hover(SceneObject* hit);
    float DragThreshold() const;
    void BeginDrag();
    void SendUp();

    PointerEventData mData;
    bool mDown = false, mHasClicked = false;
    Ref<SceneObject> mEntered, mToExit, mPressed, mClickable;
    /// Components that must still be notified when a press or drag ends, even if they are disabled by then.
    Receivers mPendingUp, mPendingEndDrag;
};

}  // namespace Quillory
