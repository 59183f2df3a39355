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
    /// The button's slot, as a `PbProtocol::ESkillSlotType`.
    int32_t skillType = 0;
    /// Must be this component's own object, because `SkillButtons` finds the view of a pressed button by comparing
    /// objects.
    Ref<SceneObject> SkillBtn;
    Ref<SceneObject> Skill_Fly_Cancel, ExtraSkillBtn, ExtraBtnMask, ChargeCntBg;
    Ref<Button_CD> Skill_CD;
    Ref<Image> SkillBtnIcon, SkillBtnIcon2;

    FIELDS(SkillItemView, skillType, SkillBtn, Skill_Fly_Cancel, ExtraSkillBtn, ExtraBtnMask, ChargeCntBg, Skill_CD,
           SkillBtnIcon, SkillBtnIcon2)

    HudText ExtraSkillBtnDesc, CanUseCountText;
    /// Row of the slot's skill in the table SkillInfos; null if the slot is empty.
    const PbProtocol::SkillInfosData* skillInfo = nullptr;
    /// Action ID of the slot's skill; 0 if the slot is empty.
    int32_t skillActionId = 0;
    /// The cooldown timer. Null until the slot first holds a skill.
    std::unique_ptr<CoolDownSkillButton> SkillCDBtn;
    /// Whether the game has locked the slot.
    bool ExtarSkillLock = false;

    PbProtocol::ESkillSlotType Slot() const { return static_cast<PbProtocol::ESkillSlotType>(skillType); }
    /// Returns whether the slot holds a skill.
    bool IsActive() const { return skillActionId != 0 && skillInfo && SkillCDBtn; }

    void Init();
    /// Stores the number of remaining uses. If the skill can store several, the button looks usable while any are left.
    void SetBtnCanUseCnt(int32_t canUseCnt);
    /// Switches the button between the cancel symbol and the skill's icon.
    void ShowCancel(bool visible);
    bool ShowsCancel() const;
    /// Hides the cancel symbol and the extra button.
    void ShowPlain();
};

}  // namespace Quillory
