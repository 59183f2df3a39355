#pragma once

#include "protocol/messages/Forward.h"
#include "ui/hud/guide/GuideControllers.h"
#include "ui/hud/views/CoolDownSkillButton.h"

namespace Quillory {

class SkillComponent;
struct RemoveBuffStartCDEvent;
struct SkillChangeEvent;
struct ZoomChangeEvent;

/// Makes input for the local player of the tutorial's buttons and fire area, and runs its one skill button. The
/// buttons stay bound while the window is hidden.
class Guide_InteractiveController final : public GuidePart {
public:
    /// Whether an action has given the skill button its form that cancels a flight.
    bool isTriggerFly = false;

private:
    void Tick() override;
    void SetUp() override;
    void BindButtons();

    void OnRightTouchStart();
    void OnRightTouchUp();
    void OnZoom(const ZoomChangeEvent& told);

    void _onSkillStart();
    void _onSkillEnd();
    void CancelSkill();
    void _StartSkillBtnCD();
    void _onRemoveBuffStartCD(const RemoveBuffStartCDEvent& told);
    void OnSkillCoolDown(const Event&);
    void OnSkillChange(const SkillChangeEvent& told);

    /// Takes the weapon's skill anew from the player.
    void ReadSkill();
    /// Starts the cool-down of the skill, and shows it.
    void StartCoolDown();
    void _drawSkillCDStart() const;
    void ShowPlainSkillButton() const;
    bool LacksEnergy() const;
    /// The time of a refill in whole seconds.
    int32_t RecoverTime() const;

    /// The type of the open scope; 0 for none.
    int32_t mScope = 0;
    const PbProtocol::SkillInfosData* skillInfo = nullptr;
    int32_t skillActionId = 0;
    Ref<SkillComponent> skillComponent;
    std::unique_ptr<CoolDownSkillButton> _skillCDBtn;
};

}  // namespace Quillory
