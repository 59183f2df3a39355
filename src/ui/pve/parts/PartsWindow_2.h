#pragma once

#include "ui/hud/common/HostWindow.h"
#include "ui/pve/PVEUtil.h"
#include "ui/pve/parts/SelectPartsController_2.h"

namespace Quillory {

/// The parts window for the monster mode's second generation: offers, and the lucky wheel's results. Keeps handling
/// events while hidden.
class PartsWindow_2 final : public HostWindow<PartsView_2> {
public:
    /// Shows an advert. The reward is every part in the current offer.
    static void OnGetAllPartsBtnClick() { PVEUtil::WatchAdForAllParts(); }

private:
    void SetUp(const ScriptValues&) override;
    void Attach(const ScriptValues&) override;
    void Tick(float) override;

    void RefreshUI(bool isLevelUp);
    void _eventHandler(const Event& event);
    void OnConfirmBtnClick();

    SelectPartsController_2* _selectPartsController = nullptr;
};

}  // namespace Quillory
