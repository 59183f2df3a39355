#pragma once

#include "ui/pve/parts/SelectPartsController_2.h"

namespace Quillory {

/// The offers and the wheel's results of the second generation. It listens from its first show to its close.
class PartsWindow_2 final : public Window {
public:
    /// Asks for the whole offer in return for an advert.
    static void OnGetAllPartsBtnClick() { PVEUtil::WatchAdForAllParts(); }

private:
    void OnCreateView(const ScriptValues&) override;
    void OnShow(const ScriptValues&) override;
    void Update(float) override;
    void OnHide() override;
    void OnCloseView() override;

    void RefreshUI(bool isLevelUp);
    void _eventHandler(const Event& event);
    void OnConfirmBtnClick();

    Ref<PartsView_2> _partsView;
    SelectPartsController_2 _selectPartsController;
    WidgetListeners mWidgets;
};

}  // namespace Quillory
