#pragma once

#include <array>

#include "battle/events/ScoreEvents.h"
#include "battle/events/WeaponEvents.h"
#include "ui/hud/common/UIController.h"
#include "ui/hud/weapon/MagazineGauge.h"
#include "ui/pve/base/IngamePVEBaseView.h"

namespace Quillory::IngamePVEBaseWindowController {

/// Shows the remaining rounds of the player's weapon, and the progress of a reload.
class WeaponController final : public UIController<IngamePVEBaseView> {
    void SetUp() override { mMagazine.Bind(*m_View); }
    void Attach() override;
    void Tick() override { mMagazine.Update(); }

    void OnRounds(const WeaponRemainRefreshEvent& event) { mMagazine.DrawRounds(event.rounds, event.magazine); }
    void Reload(const EvtParam& event) { mMagazine.StartReload(event.fParam); }
    void OnWeaponChange(const EvtParam& event);
    void _drawCurrentWeapon();

    MagazineGauge mMagazine;
};

/// Shows the player's level and experience. Keeps handling events while the window is hidden.
class ExpController final : public UIController<IngamePVEBaseView> {
    void SetUp() override;
    void Attach() override;
    void OnExp(const PveExpEvent& event);
};

/// Shows the ping signal and the battery.
class DeviceInformationController final : public UIController<IngamePVEBaseView> {
    void SetUp() override;
    void Attach() override;

    void OnPing(const EvtParam& event);
    void RefreshPing(int32_t ping);
    void RefreshBattery();

    std::array<int32_t, 3> _mKPingValues{};
    double _mKLastPingRecordTime = 0;
};

}  // namespace Quillory::IngamePVEBaseWindowController
