#pragma once

#include "engine/ui/pointer/EventTrigger.h"

namespace Quillory {

/// Reports a UI object's pointer events. To listen to an event, add a listener to its member below, such as `onClick`.
/// Events without a member, such as scrolling, are reported to the listeners in `entries`, which the object template
/// defines.
class EventTriggerListener final : public EventTrigger {
public:
    using VoidDelegate = UIEvent<SceneObject&>;

    VoidDelegate onClick, onDown, onEnter, onExit, onUp, onSelect, onUpdateSelect;
    /// Called in each frame of a drag, with the movement since the previous frame scaled to the standard resolution.
    UIEvent<float, float> onDrag;
    /// Called when a drag begins or ends, with the movement since the previous frame in pixels.
    UIEvent<float, float> onBeginDrag, onEndDrag;
    float StandardresolutionX = 1920;
    float StandardresolutionY = 1080;

    FIELDS_AND_BASE(EventTriggerListener, EventTrigger, StandardresolutionX, StandardresolutionY)

    /// Returns the object's listener, adding one if there is none.
    static EventTriggerListener& Get(SceneObject& object);

    void OnPointerClick(PointerEventData&) override { onClick.Invoke(Object()); }
    void OnPointerDown(PointerEventData&) override { onDown.Invoke(Object()); }
    void OnPointerEnter(PointerEventData&) override { onEnter.Invoke(Object()); }
    void OnPointerExit(PointerEventData&) override { onExit.Invoke(Object()); }
    void OnPointerUp(PointerEventData&) override { onUp.Invoke(Object()); }
    void OnSelect(PointerEventData&) override { onSelect.Invoke(Object()); }
    void OnUpdateSelected(PointerEventData&) override { onUpdateSelect.Invoke(Object()); }
    void OnBeginDrag(PointerEventData& data) override { onBeginDrag.Invoke(data.delta.x, data.delta.y); }
    void OnDrag(PointerEventData& data) override;
    void OnEndDrag(PointerEventData& data) override { onEndDrag.Invoke(data.delta.x, data.delta.y); }
};

}  // namespace Quillory
