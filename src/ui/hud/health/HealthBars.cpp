#include "ui/hud/health/HealthBars.h"

#include "battle/BattleWorld.h"
#include "battle/actors/state/ShownHealth.h"
#include "battle/events/SubControllerEvents.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Widgets.h"

namespace Quillory {

void HealthBars::SetUp() {
    ShowOwnHealth();
}

void HealthBars::Attach() {
    mEvents.Listen(Quillory_ECS_UI_HpChange, Bind<&HealthBars::OnHpChange>(this));
    mEvents.Listen(Quillory_ECS_UI_Player_Recover, Bind<&HealthBars::OnRecover>(this));
    mEvents.Listen(Quillory_ECS_UI_SubControllerTimeChange, Bind<&HealthBars::SetSubControllerSlider>(this));
    mEvents.Listen(Quillory_ECS_UI_SubControllerHpChange, Bind<&HealthBars::SetSubControllerHp>(this));
    mEvents.Listen(Quillory_ECS_UI_SetSubControllerInfo, Bind<&HealthBars::SetSubControllerInfo>(this));
}

void HealthBars::OnHpChange(const HpChangeEvent& event) {
    if (m_PlayerDataModel && event.actorIndex == m_PlayerDataModel->LocalPlayerIndex) ShowHealth(event);
}

void HealthBars::ShowHealth(const HpChangeEvent& health) {
    HudUtil::Show(m_View->Img_Shield, !health.isHealth);
    HudUtil::Show(m_View->Gobj_ShieldIcon, !health.isHealth);
    HudUtil::Show(m_View->PlayerHpBarImage, health.isHealth);
    if (health.isHealth) UpdateHpBar(health.max, health.now);
    else UpdataSpBar(health.max, health.now);
}

void HealthBars::OnRecover(const EvtParam& event) {
    if (!IsLocalPlayer(event.eParam)) return;
    HudUtil::Show(m_View->CancelSkillButton, false);
    ShowOwnHealth();
}

void HealthBars::ShowOwnHealth() {
    if (const auto* actor = GetPlayerComponent<ActorDataComponent>()) ShowHealth(ShownHealth(*actor));
}

// Shows the player's health as a number and on the bar.
void HealthBars::UpdateHpBar(int32_t max, int32_t now) {
    const IngameBaseView& view = *m_View;
    const float ratio = HudUtil::Ratio(now, max);
    HudUtil::Fill(view.PlayerHpBarImage, ratio);
    view.PlayerHpBarText.SetTextFormat("{0}", now);
    // The bar is blue, yellow or red. Only change its sprite when the colour changes.
    enum { kBlue, kYellow, kRed };
    int32_t level = kRed;
    const AssetRef<Sprite>* sprite = &view.redHpBarSprite;
    if (ratio > 0.6f) {
        level = kBlue;
        sprite = &view.blueHpBarSprite;
    } else if (ratio > 0.25f) {
        level = kYellow;
        sprite = &view.yellowHpBarSprite;
    }
    const bool hasChanged = level != hpLevel;
    hpLevel = level;
    if (hasChanged && view.PlayerHpBarImage) view.PlayerHpBarImage->SetSprite(*sprite);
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
