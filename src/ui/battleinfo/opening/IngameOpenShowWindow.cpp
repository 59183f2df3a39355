#include "engine/scene/ComponentClass.h"
#include "ui/battleinfo/common/InfoUtil.h"
#include "ui/battleinfo/opening/OpeningViews.h"
#include "ui/framework/windows/Window.h"
#include "ui/hud/common/EventParams.h"

namespace Quillory {

/// The banners of the opening: that others are waited for, and that the fight begins.
class IngameOpenShowWindow final : public Window {
    void OnCreateView(const ScriptValues&) override {
        m_kOpenShowView = &need(gameObject()->GetComponent<IngameOpenShowView>(), "IngameOpenShowView");
    }

    void OnShow(const ScriptValues&) override {
        using Self = IngameOpenShowWindow;
        if (!m_kOpenShowView) return;
        OnHide();
        HideBanners();
        mEvents.Listen(Quillory_ECS_UI_TriggerBattleStartAnimation, Told<&Self::ShowStart>(this));
        mEvents.Listen(Quillory_ECS_UI_TriggerBattleStartCountDown, Told<&Self::HideWait>(this));
        mEvents.Listen(Quillory_ECS_UI_TriggerBattleWaitAnimation, Told<&Self::ShowWait>(this));
        mEvents.Listen(Quillory_ECS_UI_CloseOpenShowUI, Told<&Self::HideBanners>(this));
    }

    void OnHide() override { mEvents.Clear(); }

    void ShowStart() {
        SetBanners(1, 0);
        InfoUtil::Replay(m_kOpenShowView->m_kStartAnimation.Get());
    }
    void ShowWait() { SetBanners(0, 1); }
    void HideWait() { InfoUtil::SetAlpha(m_kOpenShowView->m_kWaitTipObj.Get(), 0); }
    void HideBanners() { SetBanners(0, 0); }

    void SetBanners(float start, float wait) {
        InfoUtil::SetAlpha(m_kOpenShowView->m_kBattleStartTipObj.Get(), start);
        InfoUtil::SetAlpha(m_kOpenShowView->m_kWaitTipObj.Get(), wait);
    }

    Ref<IngameOpenShowView> m_kOpenShowView;
};

REGISTER_COMPONENT(IngameOpenShowView)
REGISTER_WINDOW(IngameOpenShowWindow)

}  // namespace Quillory
