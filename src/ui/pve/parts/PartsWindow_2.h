#pragma once

#include "ui/hud/common/HostWindow.h"
#include "ui/pve/PVEUtil.h"
#include "ui/pve/parts/SelectPartsController_2.h"

namespace Quillory {

/// The offers and the wheel's results of the second generation. It listens from its first show to its close.
class PartsWindow_2 final : public HostWindow<PartsView_2> {
public:
    /// Asks for the whole offer in return for an advert.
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
