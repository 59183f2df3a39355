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
    bool _onRefreshParts();
    static void RestoreGame(bool bPause);
    void OnPveExpEvent(const PveExpEvent& event);

    bool _isSelectNodeOpen = false;
    /// Seconds until the offer's progress bar is full.
    float selectTime = 10;
    /// Real time in seconds at which the offer appeared.
    double showTime = 0;
    int32_t pveLevel = 1;
};

}  // namespace Quillory
