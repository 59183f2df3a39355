#pragma once

#include "ui/framework/windows/Window.h"
#include "ui/hud/common/DynamicObjects.h"
#include "ui/hud/health/BloodController.h"
#include "ui/pve/base/PVEInteractiveController.h"
#include "ui/pve/base/PVEPanels.h"

namespace Quillory {

struct LoadToDynamicEvent;
struct UIChangeByActionEvent;

/// The main window of the monster mode. No monsters come without it.
class IngamePVEBaseWindow final : public Window {
public:
    /// Tells the battle service that the player leaves.
    static void _sendExitSceneReq();

private:
    void OnCreateView(const ScriptValues&) override;
    void OnShow(const ScriptValues&) override;
    void Update(float) override;
    void OnHide() override;
    void OnCloseView() override;

    template <class Step>
    void EachController(const Step& step) {
        Each(step, _interactiveController, _weaponController, _expController, _deviceInformationController,
             _bloodController);
    }

    void TriggerAnimation();
    void HideView() { gameObject()->SetActive(false); }
    void UIChangeFromAction(const UIChangeByActionEvent& told);
    void LoadToDynamic(const LoadToDynamicEvent& told);
    void FadeRestingStick(const Event& event);
    void ApplySavedLayout();

    Ref<IngamePVEBaseView> _mIngameView;
    IngamePVEBaseWindowController::InteractiveController _interactiveController;
    IngamePVEBaseWindowController::WeaponController _weaponController;
    IngamePVEBaseWindowController::ExpController _expController;
    IngamePVEBaseWindowController::DeviceInformationController _deviceInformationController;
    BloodController _bloodController;
    DynamicObjects mDynamic;
    /// Of the room; 0 until the fight has started.
    int64_t sceneId = 0;
};

}  // namespace Quillory
