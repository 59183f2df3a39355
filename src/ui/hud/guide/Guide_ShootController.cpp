#include "battle/weapons/OperatorControllerNew.h"
#include "engine/files/Preferences.h"
#include "ui/hud/common/Widgets.h"
#include "ui/hud/guide/GuideControllers.h"

namespace Quillory {

namespace {

/// The panel for choosing between auto-fire and manual fire. Keeps handling events while the window is hidden.
class Guide_ShootController final : public GuideControllerBase {
    void Attach() override {
        const ShootGuideView* panel = m_View ? m_View->shootGuideView.Get() : nullptr;
        if (!panel) return;
        mPersistentWidgets.Clear();
        LinkToggleToTag(panel->autoShootToggle, panel->autoShootTag);
        LinkToggleToTag(panel->manualShootToggle, panel->manualShootTag);
        mPersistentWidgets.OnClick(panel->selectButton, Bind<&Guide_ShootController::OnClickSelect>(this));
    }

    void LinkToggleToTag(const Ref<Toggle>& toggle, const Ref<TagStateOperation>& tag) {
        if (toggle)
            mPersistentWidgets.Add(*toggle, toggle->onValueChanged,
                                   {this, [tag](bool on) { HudUtil::SetState(tag, on ? 1 : 0); }});
    }

    void OnClickSelect() {
        const Ref<Toggle>& automatic = m_View->shootGuideView->autoShootToggle;
        const int32_t fireMode =
            automatic && automatic->IsOn() ? OperatorControllerNew::kAutoFire : OperatorControllerNew::kManualFire;
        OperatorControllerNew::Instance().autoFire = fireMode;
        Preferences::SetInt("FireMode", fireMode);
    }
};

}  // namespace

std::unique_ptr<GuideControllerBase> MakeGuideShootController() {
    return std::make_unique<Guide_ShootController>();
}

}  // namespace Quillory
