#pragma once

#include "core/events/Subscriptions.h"
#include "ui/hud/common/EventParams.h"
#include "ui/hud/common/IUIController.h"
#include "ui/hud/common/WidgetListeners.h"

namespace Quillory {

/// Base of the controllers of one class of view. What `Attach` puts into `mEvents` and `mWidgets` ends with the hide.
/// With a view of another class, and after `OnDestroy`, none of the three steps below is called.
template <class View>
class UIController : public IUIController, public Tracked {
public:
    UIController() = default;
    UIController(const UIController&) = delete;
    virtual ~UIController() = default;

    void CreateView(IUIView& view) final {
        m_View = dynamic_cast<View*>(&view);
        if (m_View) SetUp();
    }
    void OnShow() {
        if (m_View) Attach();
    }
    void Update() final {
        if (m_View) Tick();
    }
    void OnHide() override {
        mEvents.Clear();
        mWidgets.Clear();
    }
    void CloseView() override {}
    virtual void OnDestroy() { m_View = nullptr; }

protected:
    /// Once, at each show, and in each frame until the hide.
    virtual void SetUp() {}
    virtual void Attach() {}
    virtual void Tick() {}

    Ref<View> m_View;
    Subscriptions mEvents;
    WidgetListeners mWidgets;
};

/// One step for several controllers, in this order: `Each(CONTROLLER_STEP(OnShow()), mTips, mTimer)`.
template <class Step, class... Controllers>
void Each(const Step& step, Controllers&... controllers) {
    (step(controllers), ...);
}
#define CONTROLLER_STEP(call) [&](auto& controller) { controller.call; }

}  // namespace Quillory
