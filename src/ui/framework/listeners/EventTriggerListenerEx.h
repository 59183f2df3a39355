#pragma once

#include "engine/ui/pointer/EventTrigger.h"

namespace Quillory {

/// Reports a UI object's pointer events, together with their data. To listen to an event, add a listener to its member
/// below, such as `onClick`. Events without a member, such as the start of a drag, are reported to the listeners in
/// `entries`, which the object template defines.
class EventTriggerListenerEx final : public EventTrigger {
public:
    using EventDataDelegate = UIEvent<SceneObject&, const PointerEventData&>;

    EventDataDelegate onClick, onDown, onEnter, onExit, onUp, onDrag;
    UIEvent<SceneObject&> onSelect, onUpdateSelect;

    /// Returns the object's listener, adding one if there is none.
    static EventTriggerListenerEx& Get(SceneObject& object);

    void OnPointerClick(PointerEventData& data) override { onClick.Invoke(Object(), data); }
    void OnPointerDown(PointerEventData& data) override { onDown.Invoke(Object(), data); }
    void OnPointerEnter(PointerEventData& data) override { onEnter.Invoke(Object(), data); }
    void OnPointerExit(PointerEventData& data) override { onExit.Invoke(Object(), data); }
    void OnPointerUp(PointerEventData& data) override { onUp.Invoke(Object(), data); }
    void OnDrag(PointerEventData& data) override { onDrag.Invoke(Object(), data); }
    void OnSelect(PointerEventData&) override { onSelect.Invoke(Object()); }
    void OnUpdateSelected(PointerEventData&) override { onUpdateSelect.Invoke(Object()); }
};

}  // namespace Quillory
