#include "ui/hud/health/HealthBars.h"

#include "battle/BattleWorld.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/events/HealthEvents.h"
#include "battle/events/SubControllerEvents.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Widgets.h"

namespace Quillory {

void HealthBars::SetUp() {
    ShowOwnHealth();
}

void HealthBars::Attach() {
    mEvents.Listen<&HealthBars::OnHpChange>(this);
    mEvents.Listen(Quillory_ECS_UI_Player_Recover, EventHandler<&HealthBars::OnRecover>(this));
    mEvents.Listen<&HealthBars::SetSubControllerSlider>(this);
    mEvents.Listen(Quillory_ECS_UI_SubControllerHpChange, EventHandler<&HealthBars::SetSubControllerHp>(this));
    mEvents.Listen<&HealthBars::SetSubControllerInfo>(this);
}

void HealthBars::OnHpChange(const HpChangeEvent& event) {
    if (!m_PlayerDataModel || event.actorIndex != m_PlayerDataModel->LocalPlayerIndex) return;
    HudUtil::Show(m_View->Img_Shield, !event.isHealth);
    HudUtil::Show(m_View->Gobj_ShieldIcon, !event.isHealth);
    HudUtil::Show(m_View->PlayerHpBarImage, event.isHealth);
    if (event.isHealth) UpdateHpBar(event.max, event.now);
    else UpdataSpBar(event.max, event.now);
}

void HealthBars::OnRecover(const EvtParam& event) {
    if (!IsLocalPlayer(event.eParam)) return;
    HudUtil::Show(m_View->CancelSkillButton, false);
    ShowOwnHealth();
}

void HealthBars::ShowOwnHealth() {
    if (const auto* actor = GetPlayerComponent<ActorDataComponent>()) UpdateHpBar(actor->maxHp, actor->curHp);
}

void HealthBars::UpdateHpBar(int32_t max, int32_t now) {
    const IngameBaseView& view = *m_View;
    const float ratio = HudUtil::Ratio(now, max);
    HudUtil::Fill(view.PlayerHpBarImage, ratio);
    view.PlayerHpBarText.SetTextFormat("{0}", now);
    const int32_t level = ratio > 0.6f ? 0 : ratio > 0.25f ? 1 : 2;
    if (std::exchange(hpLevel, level) == level || !view.PlayerHpBarImage) return;
    view.PlayerHpBarImage->SetSprite(level == 0   ? view.blueHpBarSprite
                                     : level == 1 ? view.yellowHpBarSprite
                                                  : view.redHpBarSprite);
}

void HealthBars::UpdataSpBar(int32_t max, int32_t now) {
    HudUtil::Fill(m_View->Img_Shield, HudUtil::Ratio(now, max));
    m_View->PlayerHpBarText.SetTextFormat("{0}", now);
}

void HealthBars::SetSubControllerHp(const HpChangeEvent& event) {
    if (!IsLocalPlayerIndex(event.actorIndex)) return;
    if (event.now <= 0) HudUtil::Show(m_View->Gobj_SubController, false);
    if (const auto& text = m_View->Text_SubControllerHp)
        text->SetTextFormat("{0}", ToInt(std::floor(HudUtil::Ratio(event.now * 100.0, event.max))));
}

void HealthBars::SetSubControllerSlider(const SubControllerTimeChangeEvent& event) {
    if (!IsLocalPlayerIndex(event.ownerIndex)) return;
    if (event.passed < 0 || event.passed > event.lifetime) HudUtil::Show(m_View->Gobj_SubController, false);
    HudUtil::Fill(m_View->Slider_SubController, 1 - HudUtil::Ratio(event.passed, event.lifetime));
}

void HealthBars::SetSubControllerInfo(const SetSubControllerInfoEvent& event) {
    if (event.steered && IsLocalPlayerIndex(event.steered->ownIndex()))
        HudUtil::Show(m_View->Gobj_SubController, event.isShown);
}

}  // namespace Quillory
