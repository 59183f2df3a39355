#include "ui/pve/base/IngamePVEBaseWindow.h"

#include "battle/BattleFacts.h"
#include "battle/HUDUIChangableBtn.h"
#include "battle/events/HudEvents.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Widgets.h"
#include "ui/hud/health/BloodController.h"
#include "ui/hud/weapon/WeaponController.h"
#include "ui/pve/base/PVEInteractiveController.h"
#include "ui/pve/base/PVEPanels.h"

namespace Quillory {

void IngamePVEBaseWindow::SetUp(const ScriptValues&) {
    using namespace IngamePVEBaseWindowController;
    auto& buttons = AddController<InteractiveController>();
    const auto& weapon = AddController<IngamePVEBaseWindowController::WeaponController>();
    AddController<ExpController>();
    AddController<DeviceInformationController>();
    AddController<BloodController>();
    mControllers.MoveBehind(ControllerList::kUpdate, buttons, weapon);
}

void IngamePVEBaseWindow::Attach(const ScriptValues& args) {
    using Self = IngamePVEBaseWindow;
    gameObject()->SetActive(IsReconnect());
    FightWindow::Attach(args);
    mDynamic.Follow(mEvents, m_View->UIFxRoot, true);
    mEvents.Listen<&Self::UIChangeFromAction>(this);
    mEvents.Listen(Quillory_ECS_UI_TriggerAnimation, Told<&Self::ShowView>(this));
    mEvents.Listen(Quillory_ECS_UI_TriggerUIAnimationHide, Told<&Self::HideView>(this));
}

void IngamePVEBaseWindow::UIChangeFromAction(const UIChangeByActionEvent& told) {
    const IngamePVEBaseView& view = *m_View;
    switch (told.button) {
        case HUDUIChangableBtn::Setting: return HudUtil::Show(view.SettingBtn, told.isShown);
        case HUDUIChangableBtn::Jump: return HudUtil::Show(view.JumpBtn, told.isShown);
        case HUDUIChangableBtn::Reload:
            return HudUtil::Show(view.ReloadBtn, told.isShown && WeaponController::HasReloadButton());
        default: return;
    }
}

REGISTER_WINDOW(IngamePVEBaseWindow)

}  // namespace Quillory
