#pragma once

#include "ui/hud/buttons/Controls.h"
#include "ui/hud/common/UIController.h"
#include "ui/pve/parts/PartsView_2.h"

namespace Quillory {

/// Manages two sets of cards: the skills and items offered at a new level, and the lucky wheel's results. Closing
/// either set resumes the battle.
class SelectPartsController_2 final : public UIController<PartsView_2> {
public:
    void OnHide() override;

    void ShowSelectParts();
    void CloseSelectParts();
    void ShowLuckyWheelParts();
    void CloseLuckyWheelParts();

    bool IsShowParts = false, IsShowLuckyWheel = false;

private:
    void Attach() override;

    void _onPartSelect(const SeletPartInfoView_2& card);
    void _onEnablePartsBtn(PlayableDirector& director);
    void _onChangePartsBtnEnable(bool enable);
    static void _hideCrossHair(bool hide) { HudUtil::HideCrossHair(hide, HideCorssType::PartsWindow); }
};

}  // namespace Quillory
