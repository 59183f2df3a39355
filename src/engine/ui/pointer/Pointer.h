#pragma once

#include "engine/ui/pointer/PointerHandlers.h"

namespace Quillory {

/// What one finger, or the mouse, is over, holds and drags. Only `PointerInput` uses it.
class Pointer {
public:
    explicit Pointer(int id) { mData.pointerId = id; }

    const PointerEventData& Data() const { return mData; }
    /// Since it was last moved.
    bool HasClicked() const { return mHasClicked; }

    /// Each of the others acts at the place last given here.
    void MoveTo(Vector2 position, Vector2 delta);
    void Hover();
    void Press();
    /// Presses again where it went down, if that hits this object now, and goes on from there.
    void PressAgain(const SceneObject& object);
    void Drag();
    void Release(bool mayClick);
    void Scroll(Vector2 notches);
    /// It is over nothing any more.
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
    /// The components that are owed an end, even if they are off by then.
    Receivers mOwedUp, mOwedEndDrag;
};

}  // namespace Quillory
