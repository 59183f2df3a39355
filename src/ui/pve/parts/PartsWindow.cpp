#include "battle/HUDUIChangableBtn.h"
#include "battle/events/HudEvents.h"
#include "ui/pve/parts/OwnedPartsController.h"
#include "ui/pve/parts/PickUpTips.h"
#include "ui/pve/parts/SelectPartsController.h"

namespace Quillory {

/// The offers, the owned parts and the pick-ups of the first generation. It listens from its first show to its close.
class PartsWindow final : public Window {
    void OnCreateView(const ScriptValues&) override {
        partsView = &PVEUtil::CreateViewOf<PartsView>(*this);
        Each(CONTROLLER_STEP(CreateView(*partsView)), selectPartsController, ownedPartsController, mTips);
        mWidgets.OnClick(partsView->selectAllPartsBtn, Bind<&PartsWindow::OnGetAllPartsBtnClick>(this));
    }

    void OnShow(const ScriptValues&) override {
        if (!partsView) return;
        Each(CONTROLLER_STEP(OnShow()), selectPartsController, ownedPartsController, mTips);
        RefreshUI();
        UnscheduleUpdate();
        ScheduleUpdate();
        for (const EventDefine event :
             {Quillory_ECS_UI_PartsOnGet, Quillory_ECS_UI_PartsOnSelect, Quillory_ECS_UI_AllPartsInfoGot})
            mEvents.Listen(event, Bind<&PartsWindow::OnPartsChange>(this));
        mEvents.Listen<&PartsWindow::UIChangeFromAction>(this);
    }

    void Update(float) override { Each(CONTROLLER_STEP(Update()), selectPartsController, mTips); }
    void OnHide() override {
        UnscheduleUpdate();
        Each(CONTROLLER_STEP(OnHide()), mTips, selectPartsController, ownedPartsController);
    }

    void OnCloseView() override {
        mWidgets.Clear();
        Each(CONTROLLER_STEP(CloseView()), ownedPartsController, selectPartsController, mTips);
        if (partsView) partsView->DestroyView();
    }

    void RefreshUI() {
        const PartsInfoComponent* model = PVEUtil::Parts();
        if (!model) return;
        if (model->GetCurSelectPartsCount() > 0) {
            selectPartsController.ShowSelectParts();
            ownedPartsController.ClosePartsInfo();
        } else if (model->GetOwnedPartsCount() > 0) {
            ownedPartsController.OnPartsSelect();
            ownedPartsController.RefreshPartsInfo();
        }
    }

    void OnPartsChange(const Event& event) {
        RefreshUI();
        if (event.evtName == Quillory_ECS_UI_PartsOnSelect) selectPartsController.CloseSelectParts();
    }

    void UIChangeFromAction(const UIChangeByActionEvent& told) {
        if (told.button == HUDUIChangableBtn::TempSkill) HudUtil::Show(partsView->tempSkillBtn, told.isShown);
    }

    void OnGetAllPartsBtnClick() { PVEUtil::WatchAdForAllParts(); }

    Ref<PartsView> partsView;
    SelectPartsController selectPartsController;
    OwnedPartsController ownedPartsController;
    PickUpTips mTips;
    WidgetListeners mWidgets;
};

REGISTER_WINDOW(PartsWindow)

}  // namespace Quillory
