#include "ui/pve/base/IngamePVEBaseWindow.h"

#include "battle/GameCoreUtil.h"
#include "battle/HUDUIChangableBtn.h"
#include "battle/events/HudEvents.h"
#include "battle/match/SceneInfoComponent.h"
#include "protocol/messages/Battle.h"
#include "ui/framework/windows/UIManager.h"
#include "ui/hud/IngameWindowSerializer.h"
#include "ui/hud/buttons/Controls.h"
#include "ui/hud/device/FrameReport.h"
#include "ui/hud/weapon/WeaponController.h"
#include "ui/pve/PVEUtil.h"

namespace Quillory {

void IngamePVEBaseWindow::OnCreateView(const ScriptValues&) {
    _mIngameView = &PVEUtil::CreateViewOf<IngamePVEBaseView>(*this);
    EachController(CONTROLLER_STEP(CreateView(*_mIngameView)));
}

void IngamePVEBaseWindow::OnShow(const ScriptValues&) {
    using Self = IngamePVEBaseWindow;
    if (!_mIngameView) return;
    OnHide();
    EachController(CONTROLLER_STEP(OnShow()));
    gameObject()->SetActive(HudUtil::IsReconnect());
    HudUtil::ActivateJoystick(HudUtil::IsReconnect());
    ScheduleUpdate();
    mEvents.Listen<&Self::UIChangeFromAction>(this);
    mEvents.Listen<&Self::LoadToDynamic>(this);
    mEvents.Listen(Quillory_ECS_UI_OnTouchStart, Bind<&Self::FadeRestingStick>(this));
    mEvents.Listen(Quillory_ECS_UI_OnTouchUp, Bind<&Self::FadeRestingStick>(this));
    mEvents.Listen(Quillory_ECS_UI_TriggerAnimation, Told<&Self::TriggerAnimation>(this));
    mEvents.Listen(Quillory_ECS_UI_TriggerUIAnimationHide, Told<&Self::HideView>(this));
    mEvents.Listen(Quillory_ECS_UI_UserDefinedButtonOnSave, Told<&Self::ApplySavedLayout>(this));
    ApplySavedLayout();
}

void IngamePVEBaseWindow::Update(float) {
    Each(CONTROLLER_STEP(Update()), _weaponController, _interactiveController);
}

void IngamePVEBaseWindow::OnHide() {
    UnscheduleUpdate();
    EachController(CONTROLLER_STEP(OnHide()));
    mEvents.Clear();
}

void IngamePVEBaseWindow::OnCloseView() {
    if (!_mIngameView) return;
    mDynamic.Clear();
    EachController(CONTROLLER_STEP(CloseView()));
    std::exchange(_mIngameView, nullptr)->DestroyView();
    SendFpsToServer(sceneId, true);
    const ScriptFunction sendPing = Runtime::State<IngameWindowSerializer::Scripts>().m_SnedPingToServer;
    sendPing();
}

void IngamePVEBaseWindow::TriggerAnimation() {
    HudUtil::ActivateJoystick(true);
    gameObject()->SetActive(true);
    if (const SceneInfoComponent* scene = GameCoreUtil::GetSceneInfo()) sceneId = scene->roomID;
}

void IngamePVEBaseWindow::UIChangeFromAction(const UIChangeByActionEvent& told) {
    const IngamePVEBaseView& view = *_mIngameView;
    switch (told.button) {
        case HUDUIChangableBtn::Setting: return HudUtil::Show(view.SettingBtn, told.isShown);
        case HUDUIChangableBtn::Jump: return HudUtil::Show(view.JumpBtn, told.isShown);
        case HUDUIChangableBtn::Reload:
            return HudUtil::Show(view.ReloadBtn, told.isShown && WeaponController::HasReloadButton());
        default: return;
    }
}

void IngamePVEBaseWindow::LoadToDynamic(const LoadToDynamicEvent& told) {
    if (told.isShown) mDynamic.Show(told.path, _mIngameView->UIFxRoot.Get(), told.animation == 1);
    else mDynamic.Hide(told.path, told.animation == 1);
}

void IngamePVEBaseWindow::FadeRestingStick(const Event& event) {
    if (const auto& stick = _mIngameView->JoystickStatic)
        stick->SetAlpha(event.evtName == Quillory_ECS_UI_OnTouchUp ? 1 : 0);
}

void IngamePVEBaseWindow::ApplySavedLayout() {
    if (auto* windows = Manager::Get<UIManager>()) windows->SetWindowUserDefinedButton(*this);
}

void IngamePVEBaseWindow::_sendExitSceneReq() {
    PVEUtil::SendToBattle(PbProtocol::MSGID_C2BATTLE_EXIT_ROOM_REQ, PbProtocol::C2BattleExitRoomReq());
}

REGISTER_WINDOW(IngamePVEBaseWindow)

}  // namespace Quillory
