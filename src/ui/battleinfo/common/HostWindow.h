#pragma once

#include <memory>
#include <vector>

#include "ui/framework/windows/Window.h"
#include "ui/hud/common/UIController.h"

namespace Quillory {

/// A window that is one view and the controllers to which it passes its steps, in the order in which they were added.
/// The view is a component of the root, or else a plain object of the window.
template <class View>
class HostWindow : public Window {
protected:
    /// Ahead of the controllers.
    View& BindView() {
        if constexpr (std::is_base_of_v<Component, View>) m_View = gameObject()->template GetComponent<View>();
        else m_View = (mOwnView = std::make_unique<View>()).get();
        need(m_View.Get(), "view of the window").CreateView(*gameObject());
        return *m_View;
    }
    template <class Controller, class... Arguments>
    Controller& AddController(Arguments&&... arguments) {
        auto made = std::make_unique<Controller>(std::forward<Arguments>(arguments)...);
        Controller& controller = *made;
        mControllers.push_back(std::move(made));
        controller.CreateView(*m_View);
        return controller;
    }

    void OnShow(const ScriptValues&) override {
        HostWindow::OnHide();
        mAttached = true;
        for (const auto& controller : mControllers) controller->OnShow();
        ScheduleUpdate();
    }
    void Update(float) override {
        for (const auto& controller : mControllers) controller->Update();
    }
    void OnHide() override {
        if (!std::exchange(mAttached, false)) return;
        UnscheduleUpdate();
        mEvents.Clear();
        for (const auto& controller : mControllers) controller->OnHide();
    }
    void OnCloseView() override {
        HostWindow::OnHide();
        for (const auto& controller : mControllers) {
            controller->CloseView();
            controller->OnDestroy();
        }
        if (m_View) m_View->DestroyView();
        m_View = nullptr;
    }
    bool IsAttached() const { return mAttached; }

    Ref<View> m_View;

private:
    std::unique_ptr<View> mOwnView;
    std::vector<std::unique_ptr<UIController<View>>> mControllers;
    bool mAttached = false;
};

}  // namespace Quillory
