#include "ui/hud/views/IngameBaseView.h"

#include "engine/scene/ComponentClass.h"
#include "engine/scene/SceneObject.h"
#include "protocol/messages/Enums.h"
#include "ui/hud/common/FPS.h"

namespace Quillory {

// Finds the elements that the window's object template doesn't set.
void IngameBaseView::CreateView(SceneObject& window) {
    for (const auto& item : SkillItems) {
        if (item && item->Slot() == PbProtocol::ESkillSlotType_Expendable) ExpendableSkill = item;
        if (item && item->Slot() == PbProtocol::ESkillSlotType_Weapon) WeaponSkillItem = item;
    }
    FPSTool = SceneObject::FindObjectOfType<FPS>();
    if (const Transform* bar = PlayerHpBarImage ? PlayerHpBarImage->GetTransform().Parent() : nullptr)
        PlayerHpBarText = HudText::Find(&bar->Object(), "HPNUM");
    RemainCount = HudText::Find(ReloadBtn.Get(), "Remain");
    ReloadCDTime = HudText::Find(ReloadBtn.Get(), "ReloadCDTime");
    if (passiveSkillBuffTips) passiveSkillTipsText = HudText::Find(&passiveSkillBuffTips->Object(), "Desc");
    if (const Transform* button = window.GetTransform().Find("DynamicRoot/AutoBattle/OpenBtn"))
        Btn_AutoBattle = button->Object().GetComponent<Button>();

    m_kBuffItemList.clear();
    if (!m_kBuffGroupTf) return;
    for (const Transform* child : m_kBuffGroupTf->Children())
        m_kBuffItemList.emplace_back(child->Object().GetComponent<BuffItemView>());
}

void IngameBaseView::DestroyView() {
    WeaponSkillItem = ExpendableSkill = nullptr;
    m_kBuffItemList.clear();
}

REGISTER_COMPONENT(IngameBaseView)

}  // namespace Quillory
