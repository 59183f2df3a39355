#pragma once

#include "ui/hud/common/UIController.h"
#include "ui/pve/parts/PartsView.h"

namespace Quillory {

struct PveExpEvent;

/// Shows the skills ("parts") on offer in the older version of the monster mode. The battle is paused on both the
/// client and the server until the server replies to the player's choice.
class SelectPartsController final : public UIController<PartsView> {
public:
    void OnHide() override;

    void ShowSelectParts();
    void CloseSelectParts();

private:
    void SetUp() override;
    void Attach() override;
    void Tick() override;

    void SetSelectNodeOpen(bool open);
    /// Fills the cards. Returns false if there is no offer.
    bool _onRefreshParts();
    /// Pauses the battle and hides the crosshair if `bPause` is true, otherwise resumes the battle.
    static void RestoreGame(bool bPause);
    void OnPveExpEvent(const PveExpEvent& event);

    /// Whether an offer is shown.
    bool _isSelectNodeOpen = false;
    /// Seconds until the offer's progress bar is full.
    float selectTime = 10;
    /// Real time in seconds at which the offer appeared.
    double showTime = 0;
    int32_t pveLevel = 1;
};

}  // namespace Quillory
