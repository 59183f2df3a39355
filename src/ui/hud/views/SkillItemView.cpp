#include "ui/hud/views/SkillItemView.h"

#include "engine/scene/ComponentClass.h"
#include "protocol/messages/TablesQToW.h"
#include "ui/hud/common/Widgets.h"

namespace Quillory {

void SkillItemView::Init() {
    ExtraSkillBtnDesc = HudText::Find(ExtraSkillBtn.Get(), "Text");
    CanUseCountText = HudText::Find(&Object(), "countText");
    HudUtil::Show(ExtraBtnMask, false);
}

void SkillItemView::SetBtnCanUseCnt(int32_t canUseCnt) {
    if (SkillCDBtn) SkillCDBtn->canUseCnt = canUseCnt;
    if (!Skill_CD || !skillInfo || skillInfo->save_max_cnt == 0) return;
    if (canUseCnt < 1) Skill_CD->SetCanUseCntZero();
    else Skill_CD->SetCanUseCntActive();
}

void SkillItemView::ShowCancel(bool visible) {
    HudUtil::Show(Skill_Fly_Cancel, visible);
    HudUtil::Show(SkillBtnIcon2, !visible);
}

bool SkillItemView::ShowsCancel() const {
    return Skill_Fly_Cancel && Skill_Fly_Cancel->ActiveSelf();
}

void SkillItemView::ShowPlain() {
    ShowCancel(false);
    HudUtil::Show(ExtraSkillBtn, false);
}

REGISTER_COMPONENT(SkillItemView)

}  // namespace Quillory
