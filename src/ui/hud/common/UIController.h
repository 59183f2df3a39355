#pragma once

#include "core/events/Subscriptions.h"
#include "ui/hud/common/IUIController.h"
#include "ui/hud/common/WidgetListeners.h"

namespace Quillory {

/// The part of `UIController` that doesn't depend on the class of the view.
class HostedController : public IUIController, public Tracked {
public:
    HostedController() = default;
    HostedController(const HostedController&) = delete;
    virtual ~HostedController() = default;

    virtual void OnShow() = 0;
    virtual void UpdateMarkers() = 0;
    void OnHide() override {
        mEvents.Clear();
        mWidgets.Clear();
    }
    void CloseView() override {
        mPersistentEvents.Clear();
        mPersistentWidgets.Clear();
    }
    virtual void OnDestroy() = 0;

protected:
    /// Event listeners that are removed when the window is hidden.
    Subscriptions mEvents;
    /// Widget listeners that are removed when the window is hidden.
    WidgetListeners mWidgets;
    /// Event listeners that are removed when the window is closed.
    Subscriptions mPersistentEvents;
    /// Widget listeners that are removed when the window is closed.
    WidgetListeners mPersistentWidgets;
};

/// Base class for controllers that manage a `View`. If the window's view has a different class, `SetUp`, `Attach`,
/// `Tick` and `PlaceMarkers` are never called. They aren't called after `OnDestroy` either.
template <class View>
class UIController : public HostedController {
public:
    void CreateView(IUIView& view) final {
        m_View = dynamic_cast<View*>(&view);
        if (m_View) SetUp();
    }
    void OnShow() final {
        if (m_View) Attach();
    }
    void Update() final {
        if (m_View) Tick();
    }
    void UpdateMarkers() final {
        if (m_View) PlaceMarkers();
    }
    void OnDestroy() override { m_View = nullptr; }

protected:
    /// Called once, when the window is created.
    virtual void SetUp() {}
    /// Called each time the window is shown.
    virtual void Attach() {}
    /// Called every frame while the window is shown.
    virtual void Tick() {}
    /// Called every frame while the window is shown, after the battle and its camera have moved. Use this to position
    /// elements that follow something in the world.
    virtual void PlaceMarkers() {}

    Ref<View> m_View;
};

}  // namespace Quillory
