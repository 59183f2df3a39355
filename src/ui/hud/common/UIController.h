#pragma once

#include "core/events/Subscriptions.h"
#include "ui/hud/common/IUIController.h"
#include "ui/hud/common/WidgetListeners.h"

namespace Quillory {

/// Base of the controllers of one class of view. What `OnShow` puts into `mEvents` and `mWidgets` ends with the hide.
template <class View>
class UIController : public IUIController, public Tracked {
public:
    UIController() = default;
    UIController(const UIController&) = delete;
    virtual ~UIController() = default;

    /// A view of another class leaves it without one, and nothing is set up.
    void CreateView(IUIView& view) override {
        m_View = dynamic_cast<View*>(&view);
        if (m_View) SetUp();
    }
    virtual void OnShow() {}
    void Update() override {}
    void OnHide() override {
        mEvents.Clear();
        mWidgets.Clear();
    }
    void CloseView() override {}
    virtual void OnDestroy() { m_View = nullptr; }

protected:
    virtual void SetUp() {}

    Ref<View> m_View;
    Subscriptions mEvents;
    WidgetListeners mWidgets;
};

/// The parameters of an event; empty ones for an event without.
inline const EvtParam& ParamOf(const Event& event) {
    static const EvtParam none;
    return event.evtParam ? *event.evtParam : none;
}

}  // namespace Quillory
