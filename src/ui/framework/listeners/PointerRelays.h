#pragma once

#include "core/lua/binding/ScriptValue.h"
#include "engine/ui/widgets/Selectable.h"

namespace Quillory {

/// A selectable widget that reports pointer events after updating its own state.
class UI_PointerEventListener final : public Selectable {
public:
    UIEvent<const PointerEventData&> m_kPointerDownEvent, m_kPointerUpEvent, m_kPointerEnterEvent, m_kPointerExitEvent;

    FIELDS_AND_BASE(UI_PointerEventListener, Selectable, m_kPointerDownEvent, m_kPointerUpEvent, m_kPointerEnterEvent,
                    m_kPointerExitEvent)

    void OnPointerDown(PointerEventData& data) override;
    void OnPointerUp(PointerEventData& data) override;
    void OnPointerEnter(PointerEventData& data) override;
    void OnPointerExit(PointerEventData& data) override;
};

/// Holds listeners for named events that animation clips and scripts can trigger.
class UIEventListener final : public Component {
public:
    void AddListener(const std::string& evt, const OwnedDelegate<void()>& cb) { _actions[evt].AddListener(cb); }
    void AddListener(const std::string& evt, const ScriptFunction& function, const ScriptValues& args);
    void HandleUIEvent(const std::string& evt);
    void Clear();

    METHODS(UIEventListener, HandleUIEvent)

protected:
    void OnDestroy() override { Clear(); }

private:
    std::map<std::string, UIEvent<>> _actions;
};

/// When a drag with the primary button ends, reports the drag's length and direction in the object's local space.
class DragGestureListener final : public UIBehaviour,
                                  public IBeginDragHandler,
                                  public IDragHandler,
                                  public IEndDragHandler {
public:
    UIEvent<SceneObject&, Vector2> onDragFinish;

    static DragGestureListener& Get(SceneObject& object) { return object.GetOrAddComponent<DragGestureListener>(); }

    void OnBeginDrag(PointerEventData& data) override;
    void OnDrag(PointerEventData&) override {}
    void OnEndDrag(PointerEventData& data) override;

private:
    Vector2 LocalPoint(const PointerEventData& data) const;

    Vector2 beginDragV2;
};

/// Forwards presses, releases and clicks to the object behind this one.
class TouchPermeation final : public Component,
                              public IPointerDownHandler,
                              public IPointerUpHandler,
                              public IPointerClickHandler {
public:
    void OnPointerDown(PointerEventData& data) override;
    void OnPointerUp(PointerEventData& data) override;
    void OnPointerClick(PointerEventData& data) override;

private:
    /// The object that received the press, which will also receive the release.
    Ref<SceneObject> mPressed;
};

/// Sets whether gestures ignore touches on UI elements. An object template can use `SetCompatibility` as the listener
/// of a widget, for example of a toggle.
class UICompatibility final : public Component {
public:
    void SetCompatibility(bool value);

    METHODS(UICompatibility, SetCompatibility)
};

}  // namespace Quillory
