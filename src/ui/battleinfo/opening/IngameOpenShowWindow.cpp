#include "engine/scene/ComponentClass.h"
#include "ui/battleinfo/opening/OpeningViews.h"
#include "ui/hud/common/HostWindow.h"
#include "ui/hud/common/Playback.h"
#include "ui/hud/common/Widgets.h"

namespace Quillory {

/// Shows two banners before a battle: one while waiting for other players, and one when the fight begins.
class IngameOpenShowWindow final : public HostWindow<IngameOpenShowView> {
    void Attach(const ScriptValues&) override {
        using Self = IngameOpenShowWindow;
        HideBanners();
        mEvents.Listen(Quillory_ECS_UI_TriggerBattleStartAnimation, Bind<&Self::ShowStart>(this));
        mEvents.Listen(Quillory_ECS_UI_TriggerBattleStartCountDown, Bind<&Self::HideWait>(this));
        mEvents.Listen(Quillory_ECS_UI_TriggerBattleWaitAnimation, Bind<&Self::ShowWait>(this));
        mEvents.Listen(Quillory_ECS_UI_CloseOpenShowUI, Bind<&Self::HideBanners>(this));
    }

    void ShowStart() {
        SetBanners(1, 0);
        HudUtil::Replay(m_View->m_kStartAnimation.Get());
    }
    void ShowWait() { SetBanners(0, 1); }
    void HideWait() { HudUtil::SetAlpha(m_View->m_kWaitTipObj.Get(), 0); }
    void HideBanners() { SetBanners(0, 0); }

    void SetBanners(float start, float wait) {
        HudUtil::SetAlpha(m_View->m_kBattleStartTipObj.Get(), start);
        HudUtil::SetAlpha(m_View->m_kWaitTipObj.Get(), wait);
    }
};

REGISTER_COMPONENT(IngameOpenShowView)
REGISTER_WINDOW(IngameOpenShowWindow)

}  // namespace Quillory
