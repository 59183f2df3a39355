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
    mEvents.Listen(Quillory_ECS_UI_Player_Recover, Told<&HealthBars::OnRecover>(this));
    mEvents.Listen<&HealthBars::SetSubControllerSlider>(this);
    mEvents.Listen(Quillory_ECS_UI_SubControllerHpChange, Told<&HealthBars::SetSubControllerHp>(this));
    mEvents.Listen<&HealthBars::SetSubControllerInfo>(this);
}

void HealthBars::OnHpChange(const HpChangeEvent& told) {
    if (!m_PlayerDataModel || told.actorIndex != m_PlayerDataModel->LocalPlayerIndex) return;
    HudUtil::Show(m_View->Img_Shield, !told.isHealth);
    HudUtil::Show(m_View->Gobj_ShieldIcon, !told.isHealth);
    HudUtil::Show(m_View->PlayerHpBarImage, told.isHealth);
    if (told.isHealth) UpdateHpBar(told.max, told.now);
    else UpdataSpBar(told.max, told.now);
}

void HealthBars::OnRecover(const EvtParam& told) {
    if (!IsLocalPlayer(told.eParam)) return;
    HudUtil::Show(m_View->CancelSkillButton, false);
    ShowOwnHealth();
}

void HealthBars::ShowOwnHealth() {
    if (const auto* actor = OfPlayer<ActorDataComponent>()) UpdateHpBar(actor->maxHp, actor->curHp);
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

void HealthBars::SetSubControllerHp(const HpChangeEvent& told) {
    if (!IsLocalPlayerIndex(told.actorIndex)) return;
    if (told.now <= 0) HudUtil::Show(m_View->Gobj_SubController, false);
    if (const auto& text = m_View->Text_SubControllerHp)
        text->SetTextFormat("{0}", ToInt(std::floor(HudUtil::Ratio(told.now * 100.0, told.max))));
}

void HealthBars::SetSubControllerSlider(const SubControllerTimeChangeEvent& told) {
    if (!IsLocalPlayerIndex(told.ownerIndex)) return;
    if (told.passed < 0 || told.passed > told.lifetime) HudUtil::Show(m_View->Gobj_SubController, false);
    HudUtil::Fill(m_View->Slider_SubController, 1 - HudUtil::Ratio(told.passed, told.lifetime));
}

void HealthBars::SetSubControllerInfo(const SetSubControllerInfoEvent& told) {
    if (told.steered && IsLocalPlayerIndex(told.steered->ownIndex()))
        HudUtil::Show(m_View->Gobj_SubController, told.isShown);
}

}  // namespace Quillory
