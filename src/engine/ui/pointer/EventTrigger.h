#pragma once

#include "engine/content/EnumNames.h"
#include "engine/ui/UIEvent.h"
#include "engine/ui/pointer/PointerHandlers.h"

namespace Quillory {

enum class TriggerKind {
    Enter,
    Exit,
    Down,
    Up,
    Click,
    PrepareDrag,
    BeginDrag,
    Drag,
    EndDrag,
    Scroll,
    Select,
    Deselect,
    UpdateSelected
};
ENUM_NAMES(TriggerKind, "enter", "exit", "down", "up", "click", "prepareDrag", "beginDrag", "drag", "endDrag", "scroll",
           "select", "deselect", "updateSelected")

/// Calls listeners for pointer events. The listeners are defined in the object template file. Handles every kind of
/// pointer event, even if there is no listener for it, so ancestors of the object don't receive any.
class EventTrigger : public Component,
                     public IPointerEnterHandler,
                     public IPointerExitHandler,
                     public IPointerDownHandler,
                     public IPointerUpHandler,
                     public IPointerClickHandler,
                     public IPrepareDragHandler,
                     public IBeginDragHandler,
                     public IDragHandler,
                     public IEndDragHandler,
                     public IScrollHandler,
                     public ISelectHandler,
                     public IDeselectHandler,
                     public IUpdateSelectedHandler {
public:
    struct Entry : StoredListener {
        TriggerKind on = TriggerKind::Click;

        FIELDS_AND_BASE(Entry, StoredListener, on)
    };
    std::vector<Entry> entries;

    FIELDS(EventTrigger, entries)

    void OnPointerEnter(PointerEventData&) override { Trigger(TriggerKind::Enter); }
    void OnPointerExit(PointerEventData&) override { Trigger(TriggerKind::Exit); }
    void OnPointerDown(PointerEventData&) override { Trigger(TriggerKind::Down); }
    void OnPointerUp(PointerEventData&) override { Trigger(TriggerKind::Up); }
    void OnPointerClick(PointerEventData&) override { Trigger(TriggerKind::Click); }
    void OnPrepareDrag(PointerEventData&) override { Trigger(TriggerKind::PrepareDrag); }
    void OnBeginDrag(PointerEventData&) override { Trigger(TriggerKind::BeginDrag); }
    void OnDrag(PointerEventData&) override { Trigger(TriggerKind::Drag); }
    void OnEndDrag(PointerEventData&) override { Trigger(TriggerKind::EndDrag); }
    void OnScroll(PointerEventData&) override { Trigger(TriggerKind::Scroll); }
    void OnSelect(PointerEventData&) override { Trigger(TriggerKind::Select); }
    void OnDeselect(PointerEventData&) override { Trigger(TriggerKind::Deselect); }
    void OnUpdateSelected(PointerEventData&) override { Trigger(TriggerKind::UpdateSelected); }

private:
    void Trigger(TriggerKind kind);
};

}  // namespace Quillory
