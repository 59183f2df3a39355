/*
 * Updates the window's smaller panels: weapon and reload button, experience, ping signal and
 * battery. Each panel redraws when its event arrives. The weapon and experience panels also draw
 * the current state when they start, so they don't wait for a first event. The ping event
 * refreshes the battery too.
 */
#include "ui/pve/base/PVEPanels.h"

#include "battle/BattleWorld.h"
#include "battle/actors/state/ActorExpComponent.h"
#include "engine/application/Battery.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Widgets.h"
#include "ui/hud/device/SignalBars.h"
#include "ui/hud/weapon/WeaponController.h"

namespace Quillory::IngamePVEBaseWindowController {

void WeaponController::Attach() {
    mEvents.Listen(Quillory_ECS_UI_WeaponRemainRefresh, Bind<&WeaponController::OnRounds>(this));
    mEvents.Listen(Quillory_ECS_UI_Reload, Bind<&WeaponController::Reload>(this));
    mEvents.Listen(Quillory_ECS_GamePlay_WeaponInfoChange, Bind<&WeaponController::OnWeaponChange>(this));
    _drawCurrentWeapon();
}

void WeaponController::OnWeaponChange(const EvtParam& event) {
    // An event about something being destroyed leaves the display alone; one without an `eParam`
    // redraws it.
    if (!event.eParam || !event.eParam->BeDestory()) _drawCurrentWeapon();
}

void WeaponController::_drawCurrentWeapon() {
    mMagazine.DrawCurrent();
    // The namespace is needed because `WeaponController` alone would mean this class.
    HudUtil::Show(m_View->ReloadBtn, Quillory::WeaponController::HasReloadButton());
}

void ExpController::SetUp() {
    const auto* reports = GetSceneComponent<ActorExpComponent>();
    if (!reports) return;
    for (const auto& report : reports->expDatas) {
        // The list can hold other players' experience too, and the view has room for one.
        if (IsLocalPlayerIndex(report.index)) m_View->RefreshLevel(report.curLevel, report.curExp, report.upExp);
    }
}

void ExpController::Attach() {
    mPersistentEvents.Listen(Quillory_ECS_UI_PveExp, Bind<&ExpController::OnExp>(this));
}

void ExpController::OnExp(const PveExpEvent& event) {
    if (IsLocalPlayerIndex(event.actorIndex)) m_View->RefreshLevel(event.level, event.experience, event.needed);
}

void DeviceInformationController::SetUp() {
    _mKPingValues = HudUtil::PingLimits();
}

void DeviceInformationController::Attach() {
    mEvents.Listen(Quillory_ECS_UI_RefreshPing, Bind<&DeviceInformationController::OnPing>(this));
}

void DeviceInformationController::OnPing(const EvtParam& event) {
    RefreshPing(event.iParam);
    RefreshBattery();
}

void DeviceInformationController::RefreshPing(int32_t ping) {
    // Returns from this method only, so the battery is still refreshed on every ping event.
    if (!HudUtil::ResetIfElapsed(_mKLastPingRecordTime, 1)) return;
    size_t thresholdsReached = 0;
    while (thresholdsReached < _mKPingValues.size() && _mKPingValues[thresholdsReached] <= ping) ++thresholdsReached;
    // Level 0 is the worst. With limits of 50, 100 and 200, a ping of 120 reaches two and gives 3
    // - 2 = 1. A ping of 30 reaches none but is treated like one, which gives 2, the highest
    // level.
    HudUtil::DrawSignal(m_View->Signals, m_View->Colors, _mKPingValues.size() - std::max<size_t>(thresholdsReached, 1));
}

void DeviceInformationController::RefreshBattery() {
    const auto& icons = m_View->Batteries;
    // With four images, a level of 0.6 gives 2.4, rounded up to 3, so index 2 is shown.
    const int visibleIcon = ToInt(std::ceil(Battery::Level() * static_cast<float>(icons.size()))) - 1;
    if (visibleIcon < 1) return;
    for (int i = 0; i < std::ssize(icons); ++i) HudUtil::Show(icons[i], i == visibleIcon);
}

}  // namespace Quillory::IngamePVEBaseWindowController
