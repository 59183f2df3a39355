#pragma once

#include "ui/hud/common/HostWindow.h"
#include "ui/pve/PVEUtil.h"
#include "ui/pve/parts/SelectPartsController_2.h"

namespace Quillory {

/// The window for the player's skills ("parts") in the newer version of the monster mode. Shows the skills on offer,
/// and those won at the lucky wheel. Keeps handling events while hidden.
class PartsWindow_2 final : public HostWindow<PartsView_2> {
public:
    /// Shows an advert, after which the player receives all skills and items in the current offer.
    static void OnGetAllPartsBtnClick() { PVEUtil::WatchAdForAllParts(); }

private:
    void SetUp(const ScriptValues&) override;
    void Attach(const ScriptValues&) override;
    void Tick(float) override;

    /// Shows the skills on offer at a new level if `isLevelUp` is true, otherwise those won at the lucky wheel.
    void RefreshUI(bool isLevelUp);
    void _eventHandler(const Event& event);
    void OnConfirmBtnClick();

    SelectPartsController_2* _selectPartsController = nullptr;
};

}  // namespace Quillory
