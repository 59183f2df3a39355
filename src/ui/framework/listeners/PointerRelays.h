#pragma once

#include "core/lua/binding/ScriptValue.h"
#include "engine/ui/widgets/Selectable.h"

namespace Quillory {

/// A widget that shows its state and then tells what the pointer has done.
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

/// Callbacks by the names of events, which clips and scripts raise.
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

/// Tells the way of a finished drag of the primary button, in the object's own units.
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

/// Passes presses, releases and clicks on to the next object under the pointer.
class TouchPermeation final : public Component,
                              public IPointerDownHandler,
                              public IPointerUpHandler,
                              public IPointerClickHandler {
public:
    void OnPointerDown(PointerEventData& data) override;
    void OnPointerUp(PointerEventData& data) override;
    void OnPointerClick(PointerEventData& data) override;

private:
    /// The object that has got the press, and so gets the release.
    Ref<SceneObject> mPressed;
};

/// Lets a template say whether gestures leave alone the touches that are over a window.
class UICompatibility final : public Component {
public:
    void SetCompatibility(bool value);

    METHODS(UICompatibility, SetCompatibility)
};

}  // namespace Quillory
