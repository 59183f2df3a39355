#include "ui/pve/guard/GuardPVEController.h"

namespace Quillory {

/// The window of the monster mode's first generation, beside the main one. It waits for the start of the fight.
class IngameGuardPVEWindow final : public Window {
    void OnCreateView(const ScriptValues&) override {
        m_View = &PVEUtil::CreateViewOf<IngameGuardPVEView>(*this);
        guardPVEController.CreateView(*m_View);
    }

    void OnShow(const ScriptValues&) override {
        if (!m_View) return;
        OnHide();
        guardPVEController.OnShow();
        ScheduleUpdate();
        if (m_View->windowAnimation && !HudUtil::IsReconnect()) m_View->windowAnimation->PlayCloseAnimation();
        mEvents.Listen(Quillory_ECS_UI_TriggerAnimation, Told<&IngameGuardPVEWindow::TriggerAnimation>(this));
    }

    void Update(float) override { guardPVEController.Update(); }

    void OnHide() override {
        UnscheduleUpdate();
        guardPVEController.OnHide();
        mEvents.Clear();
    }

    void OnCloseView() override { guardPVEController.OnDestroy(); }

    void TriggerAnimation() {
        if (m_View->windowAnimation) m_View->windowAnimation->PlayOpenAnimation();
    }

    Ref<IngameGuardPVEView> m_View;
    GuardPVEController guardPVEController;
};

REGISTER_WINDOW(IngameGuardPVEWindow)

}  // namespace Quillory
