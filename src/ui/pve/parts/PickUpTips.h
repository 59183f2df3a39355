#pragma once

#include "ui/hud/common/UIController.h"
#include "ui/pve/parts/PartsView.h"

namespace Quillory {

struct OverLayRefreshEvent;

/// What the player is picking up, and how often he has picked up the weapon that he holds. It listens until its close.
class PickUpTips final : public UIController<PartsView> {
public:
    void OnHide() override;

private:
    void Attach() override;
    void Tick() override;

    void _onPickUpItem(const Event& event);
    void SetPickUpInfo();
    void DrawWeaponDrop(int32_t skinId);
    void _onOverLayChange(const OverLayRefreshEvent& told);
    void refreshWeaponInfo(bool shown, int32_t skinId, int32_t overLay);

    /// The picked up item's row in the table of actors; 0 while no tip is shown.
    int32_t pickUpTbId = 0;
    /// Seconds that the picking up takes, and the real time at which it began.
    float pickUpTime = 5;
    double showWeaponTipsTime = 0;
};

}  // namespace Quillory
