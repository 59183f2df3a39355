#pragma once

#include "ui/hud/common/UIController.h"
#include "ui/pve/parts/PartsView.h"

namespace Quillory {

struct OverLayRefreshEvent;

/// Shows the item being picked up, and how many copies of the current weapon the player has picked up. Keeps handling
/// events while the window is hidden.
class PickUpTips final : public UIController<PartsView> {
public:
    void OnHide() override;

private:
    void Attach() override;
    void Tick() override;

    void _onPickUpItem(const Event& event);
    /// Shows the name, icon and level of the item being picked up.
    void SetPickUpInfo();
    void DrawWeaponDrop(int32_t skinId);
    /// Shows a box, whose icon depends on the item.
    void DrawBox(const std::string& icon);
    void _onOverLayChange(const OverLayRefreshEvent& record);
    /// Shows the player's weapon and its level (`overLay`), or hides both.
    void refreshWeaponInfo(bool visible, int32_t skinId, int32_t overLay);

    /// Row ID (ActorInfos) of the item being picked up; 0 if there is none.
    int32_t pickUpTbId = 0;
    /// Seconds needed to pick up the item.
    float pickUpTime = 5;
    /// Real time, in seconds, at which the player started picking up the item.
    double showWeaponTipsTime = 0;
};

}  // namespace Quillory
