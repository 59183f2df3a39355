#include "battle/HUDUIChangableBtn.h"
#include "battle/events/HudEvents.h"
#include "ui/hud/common/HostWindow.h"
#include "ui/hud/common/Widgets.h"
#include "ui/pve/PVEUtil.h"
#include "ui/pve/parts/OwnedPartsController.h"
#include "ui/pve/parts/PickUpTips.h"
#include "ui/pve/parts/SelectPartsController.h"

namespace Quillory {

/// The window for the player's skills ("parts") in the older version of the monster mode. Shows the skills on offer,
/// the owned skills, and items being picked up. Keeps handling events while hidden.
class PartsWindow final : public HostWindow<PartsView> {
    void SetUp(const ScriptValues&) override {
        selectPartsController = &AddController<SelectPartsController>();
        ownedPartsController = &AddController<OwnedPartsController>();
        AddController<PickUpTips>();
        mPersistentWidgets.OnClick(m_View->selectAllPartsBtn, Bind<&PartsWindow::OnGetAllPartsBtnClick>(this));
    }

    void Attach(const ScriptValues&) override {
        RefreshUI();
        for (const EventDefine event :
             {Quillory_ECS_UI_PartsOnGet, Quillory_ECS_UI_PartsOnSelect, Quillory_ECS_UI_AllPartsInfoGot})
            mPersistentEvents.Listen(event, Bind<&PartsWindow::OnPartsChange>(this));
        mPersistentEvents.Listen(Quillory_ECS_UI_UIChangeByAction, Bind<&PartsWindow::UIChangeFromAction>(this));
    }

    /// Shows the skills on offer or, if there are none, those that the player owns.
    void RefreshUI() {
        const PartsInfoComponent* model = PVEUtil::Parts();
        if (!model) return;
        if (model->GetCurSelectPartsCount() > 0) {
            selectPartsController->ShowSelectParts();
            ownedPartsController->ClosePartsInfo();
        } else if (model->GetOwnedPartsCount() > 0) {
            // Despite its name, this only updates the button for the temporary skill.
            ownedPartsController->OnPartsSelect();
            ownedPartsController->RefreshPartsInfo();
        }
    }

    void OnPartsChange(const Event& event) {
        RefreshUI();
        if (event.evtName == Quillory_ECS_UI_PartsOnSelect) selectPartsController->CloseSelectParts();
    }

    void UIChangeFromAction(const UIChangeByActionEvent& event) {
        if (event.button == HUDUIChangableBtn::TempSkill) HudUtil::Show(m_View->tempSkillBtn, event.isShown);
    }

    void OnGetAllPartsBtnClick() { PVEUtil::WatchAdForAllParts(); }

    SelectPartsController* selectPartsController = nullptr;
    OwnedPartsController* ownedPartsController = nullptr;
};

REGISTER_WINDOW(PartsWindow)

}  // namespace Quillory
