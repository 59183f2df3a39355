#pragma once

#include <memory>

#include "protocol/messages/Forward.h"
#include "ui/hud/common/HudText.h"
#include "ui/hud/views/Button_CD.h"
#include "ui/hud/views/CoolDownSkillButton.h"

namespace Quillory {

/// The button of one skill slot.
class SkillItemView final : public Component {
public:
    /// The slot of the button, a `PbProtocol::ESkillSlotType`.
    int32_t skillType = 0;
    /// The button's own object, by which a press finds it.
    Ref<SceneObject> SkillBtn;
    Ref<SceneObject> Skill_Fly_Cancel, ExtraSkillBtn, ExtraBtnMask, ChargeCntBg;
    Ref<Button_CD> Skill_CD;
    Ref<Image> SkillBtnIcon, SkillBtnIcon2;

    FIELDS(SkillItemView, skillType, SkillBtn, Skill_Fly_Cancel, ExtraSkillBtn, ExtraBtnMask, ChargeCntBg, Skill_CD,
           SkillBtnIcon, SkillBtnIcon2)

    HudText ExtraSkillBtnDesc, CanUseCountText;
    /// The row of the slot's skill, which the tables own, and the skill's action; 0 for an empty slot.
    const PbProtocol::SkillInfosData* skillInfo = nullptr;
    int32_t skillActionId = 0;
    /// The timer of the skill; none until the slot has had an action.
    std::unique_ptr<CoolDownSkillButton> SkillCDBtn;
    bool ExtarSkillLock = false;

    PbProtocol::ESkillSlotType Slot() const { return static_cast<PbProtocol::ESkillSlotType>(skillType); }
    /// Whether the slot holds a skill.
    bool IsActive() const { return skillActionId != 0 && skillInfo && SkillCDBtn; }

    void Init();
    void SetBtnCanUseCnt(int32_t canUseCnt);
    /// Shows the sign that the next press cancels, in place of the icon.
    void ShowCancel(bool shown);
    bool ShowsCancel() const;
    /// Shows neither the sign of cancelling nor the extra button.
    void ShowPlain();
};

}  // namespace Quillory
