#pragma once

#include "battle/UtilState.h"
#include "ui/hud/common/UIController.h"
#include "ui/hud/common/Widgets.h"
#include "ui/hud/views/IngameBaseView.h"

namespace Quillory {

/// The warning about a bad connection, which is shown and hidden by scripts. Keeps handling events while the window is
/// hidden.
class DeviceInfoController final : public UIController<IngameBaseView> {
    void SetUp() override {
        mPersistentEvents.Listen(Quillory_ECS_UI_HeigthPing, Bind<&DeviceInfoController::onEventHandle>(this));
        mPersistentEvents.Listen(Quillory_ECS_UI_CloseHeigthPing, Bind<&DeviceInfoController::onEventHandle>(this));
    }
    void onEventHandle(const Event& event) {
        const bool isBad = event.evtName == Quillory_ECS_UI_HeigthPing;
        if (!isBad || SharedWithScripts().isSceneInitOver) HudUtil::Show(m_View->Wifi_Button, isBad);
    }
};

}  // namespace Quillory
