#include "ui/hud/views/BuffViews.h"

#include "engine/scene/ComponentClass.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/profile/TableValues.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Widgets.h"

namespace Quillory {

void BuffItemView::Start() {
    if (!m_kBuffBtb) return;
    m_kBuffBtb->onLongPress = Bind<&BuffItemView::onClickBuffBtn>(this);
    m_kBuffBtb->onLongPressRelease = Bind<&BuffItemView::onClickMaskBtn>(this);
}

void BuffItemView::onClickBuffBtn(SceneObject&, Vector2) {
    const auto* row = m_kBuffId >= 1 ? Tables().GetBuffInfosDataByID(m_kBuffId) : nullptr;
    if (!row) return;
    if (m_kBuffNameText) m_kBuffNameText->SetText(HudUtil::Localize(row->buff_Name, "Common"));
    if (m_kBuffDesText) m_kBuffDesText->SetText(HudUtil::Localize(row->buffDesc, "Common"));
    HudUtil::Show(m_kBuffPopup, true);
}

void BuffItemView::onClickMaskBtn(SceneObject&) {
    HudUtil::Show(m_kBuffPopup, false);
}

AnimationOperation* BuffEntryView::BannerOf(int32_t type) const {
    switch (type) {
        case PbProtocol::EBuffTipsType_DmgUp: return ATKAnimation.Get();
        case PbProtocol::EBuffTipsType_HpUp: return HPAnimation.Get();
        case PbProtocol::EBuffTipsType_SpeedUp: return SPDAnimation.Get();
        case PbProtocol::EBuffTipsType_JumpUp: return JumpAnimation.Get();
        case PbProtocol::EBuffTipsType_ReduceDmg: return ShieldAnimation.Get();
        case PbProtocol::EBuffTipsType_TakeOffWar: return RecoverAnimation.Get();
        case PbProtocol::EBuffTipsType_PassiveSkill: return PassiveSkillAnimation.Get();
        default: return nullptr;
    }
}

REGISTER_COMPONENT(BuffItemView)
REGISTER_COMPONENT(BuffEntryView)

}  // namespace Quillory
