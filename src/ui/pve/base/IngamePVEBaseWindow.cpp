#include "ui/pve/base/IngamePVEBaseWindow.h"

#include "battle/BattleHelpers.h"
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
    // The controllers are called in the order above, except that the weapon's display is updated before the buttons.
    // This is intended.
    mControllers.MoveAfter(ControllerList::kUpdate, buttons, weapon);
}

void IngamePVEBaseWindow::Attach(const ScriptValues& args) {
    using Self = IngamePVEBaseWindow;
    // Stay hidden until the fight starts, when `ShowView` is called. After a reconnect, the fight is already running.
    gameObject()->SetActive(IsReconnect());
    FightWindow::Attach(args);
    mDynamicObjects.Listen(mEvents, m_View->UIFxRoot, /*animates=*/true);
    mEvents.Listen(Quillory_ECS_UI_UIChangeByAction, Bind<&Self::UIChangeFromAction>(this));
    mEvents.Listen(Quillory_ECS_UI_TriggerAnimation, Bind<&Self::ShowView>(this));
    mEvents.Listen(Quillory_ECS_UI_TriggerUIAnimationHide, Bind<&Self::HideView>(this));
}

void IngamePVEBaseWindow::UIChangeFromAction(const UIChangeByActionEvent& event) {
    const IngamePVEBaseView& view = *m_View;
    switch (event.button) {
        case HUDUIChangableBtn::Setting: return HudUtil::Show(view.SettingBtn, event.isShown);
        case HUDUIChangableBtn::Jump: return HudUtil::Show(view.JumpBtn, event.isShown);
        case HUDUIChangableBtn::Reload:
            return HudUtil::Show(view.ReloadBtn, event.isShown && WeaponController::HasReloadButton());
        default: return;
    }
}

REGISTER_WINDOW(IngamePVEBaseWindow)

}  // namespace Quillory
