/*
 * Fills a slot with an icon, a level and an optional damage bar, once `CreateView` has found the
 * label that shows the level.
 */
#include "ui/pve/skills/PVESkillItemView.h"

#include "engine/scene/ComponentClass.h"
#include "ui/framework/helpers/ImageHelpers.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Widgets.h"

namespace Quillory {

void PVESkillItemView::CreateView() {
    m_kLvTxt = HudText::Find(&Object(), "Point/TargetNum");
    InitView();
}

void PVESkillItemView::InitView() {
    m_kLvTxt.SetText("0");
    HudUtil::Show(m_kLevel, false);
    HudUtil::Show(m_kIcon, false);
    if (!m_damageTxt) return;
    HudUtil::Show(m_damageTxt, false);
    HudUtil::Show(m_damageRoot, false);
}

void PVESkillItemView::UpdateInfo(int32_t level, const std::string& iconPath, int32_t maxLevel) {
    HudUtil::Show(m_kIcon, true);
    HudUtil::Show(m_kLevel, true);
    SetImage(m_kIcon.Get(), iconPath);
    // At the maximum, the text has no placeholder, so the number is dropped. A level above the
    // maximum still shows as a number.
    m_kLvTxt.SetTextFormat(level == maxLevel ? "MAX" : "{0}", level);
}

void PVESkillItemView::UpdateDamageInfo(int64_t damage, int64_t totalDamage) {
    if (!m_damageTxt) return;
    m_damageTxt->SetTextFormat("{0}", damage);
    HudUtil::Show(m_damageTxt, true);
    HudUtil::Show(m_damageRoot, true);
    if (!m_damageContent || !m_damageRoot) return;
    const float share = HudUtil::Ratio(static_cast<double>(damage), static_cast<double>(totalDamage));
    // With a share of 0.25 and a root 400 wide, the bar becomes 100 wide. Clamping keeps it from
    // outgrowing the root.
    m_damageContent->SetSize(Axis::Horizontal, Clamp01(share) * m_damageRoot->Size().x);
}

REGISTER_COMPONENT(PVESkillItemView)

}  // namespace Quillory
